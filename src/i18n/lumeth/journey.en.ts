/** What the journey's own screens show of these texts. */
export default {
  area: {
    label: 'Journey area',
    profile: 'Profile',
    lumeth: 'Lumeth',
    loading: 'Checking Lumeth…',
    error: 'Lumeth could not be loaded.',
  },
  time: {
    hour: 'hour',
    minute: 'minute',
  },
} as const
