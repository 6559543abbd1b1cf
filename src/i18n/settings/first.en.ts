/** What can be needed before any screen has loaded; the other settings texts come with theirs. */
export default {
  errors: {
    title: 'Something went wrong',
    description: "We ran into an unexpected error. Don't worry — your data is safe.",
    detailsTitle: 'Error details',
    unknown: 'Unknown error',
    stackTrace: 'Stack trace (development)',
    tryAgain: 'Try again',
    reload: 'Reload page',
    goHome: 'Go home',
    persist: 'If this problem continues, please contact support with the error details above.',
  },
  deletion: {
    goneAccount: 'That account has been deleted.',
    gonePersona: 'That account has been deleted. Sign in again to continue.',
  },
  p8b: {
    delCancelToast: 'Deletion cancelled — welcome back',
  },
} as const
