/** What the sheet says that asks for consent to the terms. */
export default {
  terms: {
    sheetTitle: "Quorel's terms have been updated",
    sheetBody: 'To keep using Quorel, please read and accept the new Terms and Privacy Policy.',
    askTitle: "Please accept Quorel's terms",
    askBody: 'To go on, please read and accept the Terms and Privacy Policy.',
    sheetSaving: 'Saving…',
    sheetFailed: "We couldn't save your acceptance. Check your connection and try again.",
    refusedAgain:
      "We couldn't record your acceptance of this version. Please try again a little later, or contact support.",
  },
} as const
