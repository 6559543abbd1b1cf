/** The family's side of the care team, and what both sides share: codes, links and errors. */
export default {
  back: 'Back',
  loading: 'Opening…',
  retry: 'Try again',
  level: {
    confirm: {
      title: 'See, record and confirm',
      body: 'Sees the growth path, records practice and can confirm steps.',
      sentence: 'The therapist sees the growth path, records and can confirm steps.',
    },
    log: {
      title: 'See and record',
      body: 'Sees the growth path and records practice. Confirming steps stays with you.',
      sentence:
        'The therapist sees the growth path and records. Confirming steps stays with the family.',
    },
    read: {
      title: 'Only see',
      body: 'Sees the growth path and can write notes about it. Records no practice and confirms no steps.',
      sentence:
        'The therapist sees the growth path and can write notes about it, but records no practice and confirms no steps.',
    },
  },
  access: {
    levelTitle: 'What may the therapist do?',
    default: '(our suggestion)',
    branchesTitle: 'Which parts of the growth path?',
    branchesAll: 'Every part',
    branchesSome: 'Only some parts',
    branchesAllNote:
      'The therapist sees every part of the growth path. If you like, you can choose only a few.',
    branchesFailed: 'The list of parts did not open.',
    branchesPickOne: 'Choose at least one part, or tap “Every part”.',
    branchesAllSentence: 'In every part of the growth path.',
    branchesSomeSentence: 'Only in these parts: {{list}}.',
    branchesCountSentence_one: 'Only in one part of the growth path.',
    branchesCountSentence_other: 'Only in {{n}} parts of the growth path.',
    listJoin: ', ',
    labelTitle: 'How should they be named on the growth path?',
    labelNote: 'Optional. The name appears next to what the therapist records.',
    labelPlaceholder: 'e.g. Speech therapist',
    labelSuggest: {
      speech: 'Speech therapist',
      occupational: 'Occupational therapist',
      psychologist: 'Psychologist',
    },
    childName: 'The therapist sees the name “{{child}}” and nothing about you.',
  },
  code: {
    overline: 'Code',
    qrLabel: 'QR code of this invitation',
    expires: 'This code works until {{date}}, {{time}}.',
    once: 'Each code works once and is not shown again afterwards.',
    share: 'Send the link',
    shareTitle: 'Invitation to Quorel',
    shareDialog: 'Send the invitation link',
    copy: 'Copy the code',
    copied: 'Code copied.',
    linkCopied: 'Link copied. Paste it to send it.',
    copyFailed: 'Could not copy. Read the code from the screen.',
  },
  enter: {
    placeholder: 'K7PQ-3XMA',
    shape: 'A code is eight letters and digits, like K7PQ-3XMA. Please check it again.',
  },
  invites: {
    title: 'Codes not used yet',
    thisOne: 'The code above.',
    made: 'Made on {{date}}, {{time}}.',
    until: 'Open until {{date}}, {{time}}.',
    cancel: 'Cancel code',
    cancelled: 'Code cancelled.',
    alreadyClosed: 'This code was no longer open.',
    familyRow: "A code you made for {{child}}'s therapist.",
  },
  family: {
    intro:
      'A therapist connected to {{child}} sees their growth path. You decide how far, and you can disconnect at any time.',
    enterCode: "Enter a therapist's code",
    makeCode: 'Make a code for a therapist',
    someTherapist: 'Therapist',
    activeTitle: 'Connected therapists',
    emptyTitle: 'No therapist is connected to {{child}} yet',
    emptyBody: 'Enter the code a therapist gave you, or make a code for them.',
    disconnect: 'Disconnect',
    disconnected: 'Disconnected.',
    pastTitle: 'Past connections',
    period: 'From {{from}} to {{to}}',
    endReason: {
      revoked_by_family: 'You disconnected.',
      left_by_practitioner: 'The therapist ended the connection.',
      clinic_link_ended: "It ended with the centre's connection.",
    },
    add: 'Add',
    addTitle: 'Connect a therapist',
    addEnterCaption: 'The therapist gave you a code',
    addMakeCaption: 'Make a code and give it to the therapist',
  },
  detail: {
    accessTitle: 'Access',
    level: 'What they can do',
    branches: 'Which parts',
    label: 'Named on the growth path as',
    since: 'Connected since',
    levelSheetTitle: 'What they can do',
    levelNote:
      "In this version a connection's access cannot be changed. To change it, disconnect and connect again with a new code.",
    gone: 'This connection has ended. See the list of therapists.',
    toList: 'See the therapists',
  },
  disconnect: {
    title: 'Disconnect {{name}}?',
    point1: "From now on {{name}} no longer sees {{child}}'s growth path or records in it.",
    keepsOther:
      '{{name}} has another connection to {{child}}, and still sees the growth path through it. To end all access, disconnect that one too.',
    point2: 'The connection stays in “Past connections”, with its dates.',
    point3: 'You can connect again at any time with a new code.',
    confirm: 'Disconnect',
    keep: 'Stay connected',
  },
  accept: {
    title: 'Therapist code',
    intro: "Your child's therapist gave you a code. Enter it here to see who it is from.",
    fieldLabel: 'Therapist code',
    check: 'See the invitation',
    whoOverline: 'Invitation from',
    wants:
      "Would like to connect to {{child}}'s growth path. Before connecting, you say what they may see.",
    connect: 'Connect',
    done: '{{name}} is connected to {{child}}.',
    doneOtherwise:
      '{{name}} is connected to {{child}}, but with the access you chose earlier. Please check it.',
    offerTitle: 'Therapist invite',
  },
  issue: {
    title: 'Code for a therapist',
    intro:
      "First say what the therapist may do with {{child}}'s growth path. Then we make a code for you to give them.",
    make: 'Make the code',
    readyTitle: 'The code is ready',
    readyIntro:
      'Give this code to the therapist. When they enter it, they are connected to {{child}}.',
    shareText: 'Quorel invitation code to work with {{child}}: {{code}} — or open this link:',
    offeredOverline: 'What the therapist may do',
    finish: 'Done',
    madeOtherwise:
      'A code with the access you chose earlier has been made. If you do not need it, cancel it in the list of therapists.',
  },
  link: {
    for: {
      guardian: 'This code is for the family home',
      practitioner: 'This code is for the therapist home',
    },
    switchBody: 'You are in the other home right now. Go to that home and the code opens there.',
    notHeld: {
      guardian:
        'This account has no family role. Give the code to the person connecting their child.',
      practitioner: 'This account has no therapist role. Give the code to the therapist.',
    },
    goTo: {
      guardian: 'Go to the family home',
      practitioner: 'Go to the therapist home',
    },
    switchNotYet: 'Going to that home is not ready here yet.',
    switchFailed: 'Could not go to that home. Please try again.',
    stay: 'Stay in this home',
  },
  error: {
    notFound:
      'This code was not found. It may be mistyped, already used or expired. Check it again, or ask for a new one.',
    used: 'This code no longer works. You may already be connected to this child: look at your clients before you ask for a new one.',
    usedFamily:
      'This code no longer works. The therapist may already be connected: look at the list of therapists before you ask for a new one.',
    notOpen: 'This code is no longer open.',
    exists: 'This therapist is already connected to this child.',
    ended: 'This connection has already ended.',
    self: "You made this code with this same account: you are this child's guardian, so you can't be their therapist too.",
    ownChild:
      "You are a guardian or family member of this child, so you can't be their therapist too.",
    ownChildFamily:
      "This therapist is a guardian or family member of this child, so they can't be the child's therapist too.",
    attempts: 'Several wrong codes were entered in a row. Please try again a little later.',
    openLimit: 'You have 20 unused codes. Cancel one before making a new code.',
    wrongHome: 'This is done from the other home.',
    notVerified:
      'Your number has not been verified yet. Once it is verified, you can connect with families.',
    notVerifiedFamily:
      'This therapist has not been verified yet. The code stays valid; try again once they are verified.',
    validation: 'Something in this request was not right. Please try again.',
    notAvailable: 'Connecting a therapist is not ready here yet.',
    offline: 'We could not reach Quorel. Check the internet and try again.',
    unknown: 'That did not work. Please try again a little later.',
  },
  verified: 'Verified',
} as const
