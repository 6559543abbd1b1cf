/** The settings texts of the legal pages, which people who are not signed in read too. */
export default {
  v1: {
    termsTitle: 'Terms of Use',
    privacyTitle: 'Privacy Policy',
    legalBackAria: 'Back to Settings',
    legalBackToLoginAria: 'Back to sign in',
    legalPendingChip: 'Final text coming soon',
    legalPendingNote:
      'The final text of this page will be here soon. Until then, if you have a question about it, please contact Quorel support.',
  },
} as const
