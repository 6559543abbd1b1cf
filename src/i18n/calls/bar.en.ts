/** The bar that leads back to a call. */
export default {
  bar: {
    video: 'Video call',
    voice: 'Voice call',
    groupVideo: 'Group video call',
    groupVoice: 'Group voice call',
    return: 'Tap to return',
  },
} as const
