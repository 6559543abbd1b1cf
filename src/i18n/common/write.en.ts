/**
 * Tells the user how a save ended; unsure leaves the outcome open, while refused states a failure,
 * so the two are not interchangeable.
 */
export default {
  write: {
    refused: "That didn't work.",
    unsure: "We can't tell yet whether that went through.",
    replaced:
      'Something else stands here by now. An earlier change may have arrived late, or somebody has changed it. Check it, and save again if yours is right.',
    earlier: 'What you sent before has arrived. What stands here now is not sent yet.',
    both: 'What you sent before has arrived too, and stands beside the newer one. Check whether both are right.',
  },
} as const
