/** What the journey's own screens show of these texts. */
export default {
  setup: {
    step: 'Step {{n}} of {{total}}',
    abilitiesCta: 'Save and continue',
  },
  growth: {
    title: 'Growth path',
    entryCaption: 'The next step, and what has been learned',
    fromPath: 'From the growth path',
    seePath: 'See it on the path',
  },
} as const
