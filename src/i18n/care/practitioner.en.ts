/** What only a practitioner reads: inviting a family, and entering its code. */
export default {
  level: {
    confirm: {
      sentenceYou: 'You can see the growth path, record and confirm steps.',
    },
    log: {
      sentenceYou:
        'You can see the growth path and record. Confirming steps stays with the family.',
    },
    read: {
      sentenceYou:
        'You can see the growth path and write notes about it, without recording anything else.',
    },
  },
  code: {
    expiresShort: 'This code works until {{date}}, {{time}}.',
  },
  invites: {
    practitionerRow: 'A code to invite a family.',
  },
  practitioner: {
    invite: 'Invite a family',
    enterCode: "Enter a family's code",
    inviteTitle: 'Invite a family',
    inviteIntro: 'Give this code to the family. They choose their child and what you may see.',
    issuing: 'Making a code…',
    shareText:
      "Quorel invitation code to connect with {{name}}, your child's therapist: {{code}} — or open this link:",
    shareTextNoName:
      'Quorel invitation code to connect with a therapist: {{code}} — or open this link:',
    inviteFoot: 'Each tap on “Invite a family” makes a new code.',
    addTitle: 'Add a family',
    addAria: "Invite or a family's code",
    inviteCaption: 'We make a code you give the family',
    enterCodeCaption: 'The family gave you a code',
  },
  redeem: {
    title: 'Family code',
    intro:
      'A family that made a code for you gives it to you. Enter it here to see which child it is for.',
    fieldLabel: 'Family code',
    check: 'See the invitation',
    offerOverline: 'Family invitation',
    offerTitle: 'An invitation to work with {{child}}',
    offerLabel: 'You appear on the growth path as “{{label}}”.',
    accept: 'Accept',
    notNow: 'Not now',
    done: 'Connected. You now work with {{child}}.',
    toHome: 'Go to the therapist home',
  },
} as const
