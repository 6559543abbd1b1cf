/** A pending deletion and calling it off, which the shells show. */
export default {
  deletion: {
    bannerBody: 'Your account will be deleted on {{date}}.',
    cancel: 'Cancel deletion',
    cancelToast: 'Deletion cancelled — welcome back',
    err: {
      cancel_too_late: 'The time to cancel has passed and this account has been deleted.',
      failed: "That didn't work. Try again in a moment.",
    },
  },
} as const
