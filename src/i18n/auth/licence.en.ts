export default {
  license: {
    eligibleNote:
      'In this version, only therapists with a Medical Council or Psychology and Counseling Organization number can register.',
    numberIrimc: 'Medical Council number',
    numberPcoiran: 'Psychology Organization membership number',
    numberAny: 'licence number',
    why: 'We check this number so families can be sure they are in touch with a licensed therapist.',
    irimcHint: 'Enter only the digits, without the leading "{{prefix}}".',
    prefix: { speech_therapist: 'گ-', occupational_therapist: 'ک-د-', physiotherapist: 'ف-' },
    nameNote:
      'The first and last name on your account must be the same as the organization has on record; we match them.',
    error: {
      required: 'Please enter your number.',
      invalid: "This number doesn't look right. Enter only its digits (2 to 8 digits).",
      notEligible: "In this version, therapists in this profession can't register yet.",
      locked:
        'Changing your profession also needs that profession\'s number. Open "My specialty" again.',
    },
    state: {
      pending:
        'Your {{number}} is being checked. Once it is verified, you can connect with families.',
      rejected: 'Your {{number}} was not verified. Correct it and we will check it again.',
      not_submitted:
        'To connect with families, add your {{number}}. Connecting opens once it has been checked and verified.',
    },
    reason: 'Reason: {{reason}}',
    fix: 'Correct the number',
    submit: 'Add your {{number}}',
    verified: 'Verified',
    sheetTitle: 'Profession and number',
    sheetIntro: "Choose your profession and enter that profession's number.",
    contactSupport: 'To change it, contact support.',
    save: 'Send for checking',
    savedToast: 'Your number was saved and is being checked.',
    saveFailed: "Couldn't save. Please try again.",
  },
}
