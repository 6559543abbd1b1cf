export default {
  signedOut: { unasked: "You've been signed out. Please sign in again." },
  phoneRemoval: {
    unconfirmed:
      'This phone may still show notifications of the last account. To stop them, sign in and out again while you are online.',
  },
} as const
