import type { JourneySlots } from '#journey/slots.ts'

/** What the features put into the journey, each as a `lazyPart`. The journey minds the switches. */
export const journeySlots: JourneySlots = {}
