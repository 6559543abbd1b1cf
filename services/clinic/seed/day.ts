/*
 * Lays out the bookings of a clinic day, for the seed and for any test that wants its own. book
 * turns each description into a session, admitting a new patient where none is named, and
 * seedClinicDay uses it for two practitioners at one centre, whom it first makes active members
 * there.
 */
import { inventedChild } from '../../care/seed/children.ts'
import { uidOf } from '../../centres/seed/centres.ts'
import { createCentreStore, type Patient } from '../../centres/store.ts'
import type { Ground } from '../../ground/ground.ts'
import { heldBy } from '../../plan/seed/weeks.ts'
import { createSteps, type NewSession } from '../../plan/steps.ts'
import { ELHAM, REZA } from '../../testing/people.ts'
import { createMembers } from '../members.ts'

export type NewBooking = NewSession & { patient?: Partial<Patient> }

/** Each booking is for a new patient, unless it names one. The result is their ids. */
export function book(ground: Ground, phone: string, clinicId: string, bookings: NewBooking[]) {
  const store = createCentreStore(ground)
  const steps = createSteps(ground)
  // Counted once, before anybody is admitted, so that invented names carry on from the patients
  // there are: with 7 patients, three bookings use 7, 8 and 9.
  const before = store.patients.where(() => true).length
  return bookings.map(({ patient, ...given }, index) => {
    const { firstName, lastName } = inventedChild(before + index)
    // admit runs only where patientRef is absent; fields in `patient` then win over the invented
    // name. With a patientRef, `patient` has no effect.
    const ref = given.patientRef ?? store.admit(clinicId, { firstName, lastName, ...patient }).id
    // What the booking says comes last and overrides what heldBy gives.
    return steps.addSession(ref, { ...heldBy(ground, phone), ...given }).id
  })
}

export function seedClinicDay(ground: Ground): void {
  function lay(phone: string, title: string, bookings: NewBooking[]): void {
    createMembers(ground).set(uidOf(ground, phone), 'baran', 'active')
    // A title of the booking's own replaces the shared one, as with elham-assessment.
    const seeded = bookings.map((one) => ({ title, isSeed: true, ...one }))
    book(ground, phone, 'baran', seeded)
  }

  // One practitioner's day covers finished, missed, cancelled, running and open bookings, so each
  // refusal has a booking to meet. Tests use the ids, so a changed id breaks them.
  lay(ELHAM, 'کاردرمانی', [
    { at: '08:30', state: 'completed' },
    { at: '09:30', state: 'no_show' },
    { id: 'elham-started', at: '10:30', state: 'in_progress' },
    { id: 'elham-assessment', at: '11:30', title: 'ارزیابی حسی', needsArtefact: true },
    { at: '13:00', state: 'cancelled' },
    { id: 'elham-guest', at: '14:00', patient: { registered: false } },
    { id: 'elham-next', at: '15:00' },
    { id: 'elham-visit', at: '16:30', mode: 'off_site' },
    { id: 'elham-group', at: '18:00', title: 'بازی گروهی', isGroup: true, minutes: 60 },
  ])
  lay(REZA, 'گفتاردرمانی', [
    { at: '09:00', state: 'incomplete' },
    { id: 'reza-next', at: '11:00' },
    { id: 'reza-online', at: '17:00', mode: 'online' },
  ])
}
