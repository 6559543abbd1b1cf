/** What the journey's own screens show of these texts. */
export default {
  family: {
    title: 'Therapists',
    entryCaption: 'Who works with your child',
  },
} as const
