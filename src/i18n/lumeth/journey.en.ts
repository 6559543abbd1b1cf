/** What the journey's own screens show of these texts. */
export default {
  area: {
    label: 'Journey area',
    profile: 'Profile',
    lumeth: 'Lumeth',
    loading: 'Checking Lumeth…',
    error: 'Lumeth could not be loaded.',
  },
  history: {
    title: 'Care history',
    rowCaption: 'What date, what hours, with whom',
  },
  time: {
    hour: 'hour',
    minute: 'minute',
  },
} as const
