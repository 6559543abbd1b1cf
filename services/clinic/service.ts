import { BASES } from '../ground/config.ts'
import type { Ground } from '../ground/ground.ts'
import type { DriverTools, Service } from '../ground/service.ts'
import { createSteps } from '../plan/steps.ts'
import { createBookings } from './bookings.ts'
import { createDirectory } from './directory.ts'
import { createFeedback } from './feedback.ts'
import { createMembers, type Member, membersSchema } from './members.ts'
import { book, type NewBooking, seedClinicDay } from './seed/day.ts'

interface Scene {
  /** The id of a centre; "baran" unless said. */
  centre?: string
  membership?: Member['status'] | 'none'
  /** Where they are given, the practitioner has these bookings and no others. */
  bookings?: NewBooking[]
}

function createClinicDriver(ground: Ground, { person }: DriverTools) {
  const { sessions } = createSteps(ground)

  return {
    /** A practitioner's work at a centre; the result is the ids of the new bookings. */
    clinicDay(phone: string, { centre = 'baran', membership = 'active', bookings }: Scene = {}) {
      const { uid } = person(phone)
      createMembers(ground).set(uid, centre, membership)
      if (!bookings) return []
      for (const { id } of sessions.where((one) => one.practitionerUid === uid)) sessions.remove(id)
      return book(ground, phone, centre, bookings)
    },
  }
}

/** The centres' own software: what it shows to families, and to those who work there. */
export function createClinic(ground: Ground) {
  return {
    base: BASES.clinicApiBaseUrl,
    schema: membersSchema,
    seed: seedClinicDay,
    routes: [...createDirectory(ground), ...createFeedback(ground), ...createBookings(ground)],
    driver: (tools) => createClinicDriver(ground, tools),
  } satisfies Service
}
