/**
 * Reports how answering an invitation ended; accepted and closed both need {{name}}.
 */
export default {
  invitations: {
    accepted: "You are now in {{name}}'s family members.",
    declined: 'Declined.',
    closed: 'This invitation is no longer open. Ask {{name}} whether you are in.',
    failed: 'That did not go through. Try again.',
  },
}
