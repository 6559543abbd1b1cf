export default {
  invitations: {
    accepted: "You are now in {{name}}'s family members.",
    declined: 'Declined.',
    failed: 'That did not go through. Try again.',
  },
}
