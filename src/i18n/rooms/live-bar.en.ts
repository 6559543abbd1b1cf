/** The bar that leads back to a live event. */
export default {
  liveBar: {
    inEvent: 'You are in “{{title}}”',
    return: 'Return',
  },
} as const
