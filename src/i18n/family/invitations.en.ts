export default {
  unconfirmed: "We couldn't tell whether that went through. Check your connection and try again.",
  invitations: {
    accepted: "You are now in {{name}}'s family members.",
    declined: 'Declined.',
    closed: 'This invitation is no longer open. Ask {{name}} whether you are in.',
    failed: 'That did not go through. Try again.',
  },
}
