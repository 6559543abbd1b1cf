/** Asking for a persona or the account to be deleted. */
export default {
  deletion: {
    back: 'Back',
    otherStaysFamily:
      'Only your family account is deleted. Your practitioner account stays and opens with the same number.',
    otherStaysPractitioner:
      'Only your practitioner account is deleted. Your family account stays and opens with the same number.',
    otherGoes:
      'Your other Quorel account is already being deleted; deleting this one too deletes your whole account.',
    lastPersona: 'This is your only Quorel account; deleting it deletes your whole account.',
    goesTitle: 'What is deleted',
    staysTitle: 'What stays',
    familyGoes1: 'Your connections to practitioners end.',
    familyGoes2:
      "Your child's profile is deleted too, unless another guardian is still connected to it.",
    familyGoes3: "This account's conversations and settings are deleted.",
    familyStays1:
      "If another guardian is connected to your child's profile, the profile stays with them.",
    practGoes1: 'Your connections to families end.',
    practGoes2: "Your name is removed from the children's growth-path notes.",
    practGoes3: 'Your conversations with the Quorel assistant are deleted.',
    practStays1: 'The tasks you gave stay with the families, as “previous practitioner”.',
    practStays2: 'The growth-path notes stay, without your name.',
    grace: 'You have 14 days to change your mind.',
    graceMore:
      'During that time the account works as before, and you can cancel the deletion from here.',
    otpNote: "To continue, we'll send a code to your number to make sure it's you.",
    continue: 'Continue',
    keep: 'Keep my account',
    otpTitle: "Confirm it's you",
    otpSub: 'Enter the code we sent to:',
    otpAria: 'Verification code',
    confirm: 'Delete my account',
    confirmFamily: 'Delete family account',
    confirmPractitioner: 'Delete practitioner account',
    otpFoot: 'Nothing is deleted until you enter the code and confirm.',
    sureTitle: 'Are you sure?',
    sureBody: 'Your Quorel account will be scheduled for deletion.',
    sureBodyFamily:
      'Your family account will be scheduled for deletion. Your practitioner account stays.',
    sureBodyPractitioner:
      'Your practitioner account will be scheduled for deletion. Your family account stays.',
    surePoint1: 'After 14 days, what we listed on the previous page is deleted for good.',
    surePoint2:
      'Until then the account works as before, and “Cancel deletion” in Settings brings it back.',
    sureYes: 'Yes, delete',
    err: {
      wrong_code: "That code isn't right — try again.",
      code_expired: 'That code has expired — ask for a new one.',
      too_many_attempts: 'Too many wrong tries — try again in a while.',
      schedule_unconfirmed:
        "No answer came, so the deletion may have been scheduled. Once you're connected again, Settings shows whether it was, and you can cancel it there.",
      not_held: 'This number has no such account.',
      contact_support: "This account can't be deleted from the app. Please contact support.",
      resend_cooldown: 'Wait a moment before asking for the code again.',
      delivery_failed: "The text message couldn't be sent. Try again in a moment.",
    },
    resend: 'Send the code again',
    resent: 'Code sent again',
    devCode: 'Test code:',
    scheduledToast: 'Deletion scheduled',
  },
} as const
