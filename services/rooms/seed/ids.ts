export const ROOMS = {
  /** Free. Maryam is a plain member; Elham hosts. */
  sleep: 'room-sleep',
  /** Free. None of Nika's relatives is in it. */
  independence: 'room-independence',
  /** Free. Maryam hosts, Elham is co-host, Amir moderates, Parvin is a member. */
  parents: 'room-parents',
  /** Has a monthly price. Elham hosts. */
  paid: 'room-paid',
  /** A centre's own, to which Maryam is invited. */
  centre: 'room-centre',
}

export const EVENTS = {
  /** In `ROOMS.sleep`, pinned, in two days. */
  coming: 'event-coming',
  /** In `ROOMS.parents`, pinned, in half an hour: Maryam can start it. */
  startable: 'event-startable',
  /** In `ROOMS.sleep`, with a recording and comments. */
  ended: 'event-ended',
  /** The others are public, each in a room of its own that Elham hosts. */
  free: 'event-free',
  paid: 'event-paid',
  full: 'event-full',
  recorded: 'event-recorded',
}

/** The room that exists only for one of the public events. */
export const roomOfPublicEvent = (eventId: string) => `room-of-${eventId}`

/** Parents who are known only from the rooms. */
export const PARENTS = {
  leila: '+989127770001',
  babak: '+989127770002',
  shirin: '+989127770003',
  kamran: '+989127770004',
  golnaz: '+989127770005',
  pouya: '+989127770006',
}
