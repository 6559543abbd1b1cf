/** Rows of the menus that the settings share. */
export default {
  v1: {
    rowConnections: 'Rehabilitation centres',
  },
  support: {
    row: 'Contact support',
  },
} as const
