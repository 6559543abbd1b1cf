/** The bar over a care group's chat; the window's screen has the same two buttons. */
export default {
  handover: {
    delivered: 'I handed my child over',
    arrived: 'Yes, they arrived',
    barSeeker: 'When you have handed the child over, record it here.',
    barHost: 'The family recorded the handover. Confirm they arrived.',
    failed: 'Not recorded. Tap again.',
  },
} as const
