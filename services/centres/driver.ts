import type { Ground } from '../ground/ground.ts'
import type { DriverTools } from '../ground/service.ts'
import { iso } from './calendar.ts'
import { type CentreRequest, createCentreStore, type Invitation } from './store.ts'

export const REQUESTS_A_DAY = 5

/** What centres do about families while a test looks on. */
export function createCentresDriver(ground: Ground, { person }: DriverTools) {
  const store = createCentreStore(ground)
  const { connections, invitations, requests } = store
  const of = (phone: string) => (row: { uid: string }) => row.uid === person(phone).uid

  const centres = {
    add: store.addCentre,
    change: store.centres.change,

    /** What is true of a family, the oldest first. */
    of: (phone: string) => ({
      connections: connections.where(of(phone)),
      invitations: invitations.where(of(phone)),
      requests: requests.where(of(phone)),
    }),

    /** The family has never heard of any centre. */
    forget(phone: string): void {
      for (const table of [connections, invitations, requests]) {
        for (const { id } of table.where(of(phone))) table.remove(id)
      }
    },

    /** With a `patientRef` it is about a record that stands, otherwise about a new one. */
    invite(phone: string, clinicId: string, given: Partial<Invitation> = {}): Invitation {
      const { uid } = person(phone)
      const patient = given.patientRef
        ? store.patients.get(given.patientRef)
        : store.admitChildOf(uid, clinicId)
      return store.invite(uid, patient, given)
    },

    expireInvitation: (id: string) =>
      void invitations.change(id, { expiresAt: iso(ground.clock.now()) }),

    /** As if the family had asked. */
    ask: (phone: string, clinicId: string, given?: Partial<CentreRequest>) =>
      store.ask(person(phone).uid, clinicId, given),

    answerRequest: (id: string, answer: 'accepted' | 'declined') =>
      void (answer === 'accepted' ? store.grant(id) : store.settle(id, answer)),

    end: (connectionId: string) => void store.end(connectionId, 'ended_by_clinic'),

    /** The family has asked as often as it may today. */
    useUpRequests(phone: string): void {
      for (const { id } of store.centres.where(() => true).slice(-REQUESTS_A_DAY)) {
        store.settle(store.ask(person(phone).uid, id).id, 'withdrawn')
      }
    },

    unverifyPhone: (phone: string) => void store.unverifiedPhones.put({ id: person(phone).uid }),
  }

  return { centres }
}
