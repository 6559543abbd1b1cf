/** Asked wherever somebody signs out. */
export default {
  v1: {
    rowSignout: 'Sign out',
    soTitle: 'Sign out of Quorel?',
    soPoint1: 'You can sign back in anytime with your phone number.',
    soPoint2: 'Your chats, rooms and plan stay with your account.',
    soPoint2Practitioner: 'Your clients, tasks and conversations stay with your account.',
    soUnsent: "What you've written but not sent or saved will be lost.",
    soFoot: 'Signing out returns you to the sign-in screen.',
    soConfirm: 'Sign out',
    soCancel: 'Stay signed in',
    soToast: 'Signed out',
    soFailed:
      "Signed out on this device. We couldn't reach the server to end the session everywhere.",
  },
} as const
