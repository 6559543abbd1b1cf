/** What the locked app says, and the keypad that its settings share. */
export default {
  p8b: {
    lockScreenLabel: 'Quorel is locked',
    lockTitle: 'Enter your PIN to open Quorel',
    lockPinAria: 'PIN entry',
    lockWrong: "That PIN isn't right — try again.",
    lockBio: 'Use Face ID / fingerprint',
    keyDelete: 'Delete',
    keypadLabel: 'Number keypad — you can also type',
  },
} as const
