/** A pending deletion and calling it off, which the shells show. */
export default {
  deletion: {
    bannerBody: 'Your account will be deleted on {{date}}.',
    cancel: 'Cancel deletion',
    cancelToast: 'Deletion cancelled — welcome back',
    err: {
      cancel_too_late: 'The time to cancel has passed and this account has been deleted.',
      cancel_unconfirmed:
        "We couldn't confirm that the deletion was cancelled. Check your connection, and cancel again if the notice stays.",
      failed: "That didn't work. Try again in a moment.",
    },
  },
} as const
