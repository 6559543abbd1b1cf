/** The sheet that a family hands to a carer. */
export default {
  factsheet: {
    title: 'Care sheet',
    generated: "Made from what you've confirmed. Nothing here was written by Quorel.",
    modeLabel: 'Which sheet',
    mode: {
      current: 'Now',
      preview: 'What the other family sees',
    },
    error: "The care sheet couldn't be made.",
    notRenewed:
      "The care sheet couldn't be updated. The medication may have changed since it was made.",
    asOf: 'As of {{date}}',
    emptyNote: "There's nothing to put on the sheet yet. It fills in as you record things.",
    previewNote: 'This is exactly what the other family would see.',
    noSharingYet:
      "Sharing isn't switched on yet — this is the preview only, so nothing leaves your family.",
    notAdded: 'Not added',
    addInProfile: 'Add in the profile',
    partialTag: 'Still filling in',
    partialTitle_one: 'One important section is empty',
    partialTitle_other: '{{n}} important sections are empty',
    partialBody:
      'The care sheet works with what it has. These are the ones a stand-in carer needs most.',
  },
} as const
