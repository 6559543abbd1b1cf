/*
 * Answers a family's calls about centres: looking through the directory, asking to be connected,
 * answering invitations and ending connections. A row is reached through ownedBy or own, which
 * compare its uid with that of the calling family, and changes go through the shared store. The
 * centres have no routes here; their part falls to the driver and to the staff entry, which grants
 * requests that have waited long enough. Refusals are thrown, except the one for the daily cap,
 * which is returned as a finished response.
 */
import { BASES } from '../ground/config.ts'
import { oneOf, optional, text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { type Caller, Refusal, route } from '../ground/router.ts'
import { searchable } from '../ground/search-text.ts'
import type { Service } from '../ground/service.ts'
import { BY_ID, conflict } from '../journey/store.ts'
import { DAY_MS, MINUTE_MS } from './calendar.ts'
import { createCentresDriver, REQUESTS_A_DAY } from './driver.ts'
import { seedCentres } from './seed/centres.ts'
import {
  type CentreRequest,
  type Connection,
  centresSchema,
  createCentreStore,
  familyOf,
  type Invitation,
  notFound,
} from './store.ts'

/** Long enough to try withdrawing a request by hand. */
const ANSWERED_AFTER_MS = MINUTE_MS

/**
 * The lookahead asks for one character that is not blank anywhere in the text, so " a" passes and
 * three spaces do not. The s flag lets both parts reach across line breaks.
 */
const upTo = (length: number) =>
  text(new RegExp(`^(?=.*\\S).{1,${length}}$`, 's'), `must be 1 to ${length} characters`)

/** How a family and a centre find each other, and part. */
export function createCentres(ground: Ground) {
  const { clock } = ground
  const store = createCentreStore(ground)
  const { centres, patients, connections, invitations, requests } = store

  const clinicOf = (id: string) => ({ id, name: centres.get(id).name })

  // Drops the uid and derives the state from endedAt, so there is no second field that could
  // disagree with it.
  const describeConnection = ({ uid, clinicId, ...told }: Connection) => ({
    ...told,
    clinic: clinicOf(clinicId),
    state: told.endedAt ? 'ended' : 'accepted',
  })

  // The patientRef and status stay behind: the family sees the child's name in place of the
  // record's id, and only open invitations are listed. The trim is for records with an empty first
  // or last name.
  function describeInvitation({ uid, clinicId, patientRef, status, ...told }: Invitation) {
    const { firstName, lastName } = patients.get(patientRef)
    const patientDisplayName = `${firstName} ${lastName}`.trim()
    return { ...told, clinic: clinicOf(clinicId), patientDisplayName }
  }

  // The computed status replaces the stored one, so a request that has run out reads "expired"
  // although its row still says "pending".
  function describeRequest(request: CentreRequest) {
    const { uid, clinicId, ...told } = request
    return { ...told, clinic: clinicOf(clinicId), status: store.statusOf(request) }
  }

  // The persona is checked when the test is built, not row by row, so a caller who is no family is
  // refused even where there are no rows.
  function ownedBy(caller: Caller) {
    const uid = familyOf(caller)
    return (row: { uid: string }) => row.uid === uid
  }

  // Takes the result of a find as it is, so a missing row and another family's row end in the same
  // 404.
  function own<Row extends { uid: string }>(caller: Caller, row: Row | undefined): Row {
    if (!row || !ownedBy(caller)(row)) throw notFound()
    return row
  }

  // An answered invitation says so even when its time has also passed; expiry is only looked at
  // while it is pending.
  function openInvitation(caller: Caller, id: string): Invitation {
    const invitation = own(caller, invitations.find(id))
    if (invitation.status !== 'pending') throw conflict('INVITATION_NOT_PENDING', 'It was answered')
    if (store.hasExpired(invitation)) throw conflict('INVITATION_EXPIRED', 'It came too long ago')
    return invitation
  }

  function checkActive(clinicId: string): void {
    if (!centres.get(clinicId).isActive) throw conflict('CLINIC_INACTIVE', 'The centre is closed')
  }

  /** The refusal for a family that has asked too often within the last day. */
  function overTheCap(uid: string): Response | undefined {
    // Sorts the times from newest to oldest and takes the fifth. While that one is less than a day
    // old, five requests lie within the day. Status is not looked at, so withdrawn and declined
    // requests count as well.
    const oldest = requests
      .where((one) => one.uid === uid)
      .map(({ createdAt }) => Date.parse(createdAt))
      .sort((a, b) => b - a)[REQUESTS_A_DAY - 1]
    // If the fifth newest was made 60 seconds ago, this gives 86 340. Rounding up ensures that
    // whoever waits this long is not refused again. The 0 only keeps the sum going when there are
    // fewer than five; the next line then lets the request pass.
    const retryAfterSeconds = Math.ceil(((oldest ?? 0) + DAY_MS - clock.now()) / 1000)
    if (oldest === undefined || retryAfterSeconds <= 0) return undefined
    const extra = { code: 'FAMILY_REQUEST_DAILY_CAP', retryAfterSeconds }
    // Made into a response here because it needs headers of its own. Without the second header, a
    // page from another origin could not read Retry-After.
    const response = new Refusal(429, 'Enough for today', extra).toResponse()
    response.headers.set('Retry-After', String(retryAfterSeconds))
    response.headers.set('Access-Control-Expose-Headers', 'Retry-After')
    return response
  }

  const routes = [
    route('GET', '/family/connections', { bearer: true }, ({ caller }) =>
      connections.where(ownedBy(caller)).reverse().map(describeConnection),
    ),

    route('POST', '/family/connections/:id/end', BY_ID, ({ caller, params }) => {
      const { id, endedAt } = own(caller, connections.find(params.id))
      // Without this a second call would write over the time and reason of the first end.
      if (endedAt) throw conflict('CONNECTION_NOT_ACTIVE', 'It has ended already')
      store.end(id, 'ended_by_family')
    }),

    route('GET', '/family/invitations', { bearer: true }, ({ caller }) =>
      invitations
        .where(ownedBy(caller))
        .filter((one) => one.status === 'pending' && !store.hasExpired(one))
        .reverse()
        .map(describeInvitation),
    ),

    route('POST', '/family/invitations/:id/accept', BY_ID, ({ caller, params }) => {
      // The checks go from the invitation to the centre to the record, and nothing is written
      // until all have passed, so a refused invitation stays pending.
      const { id, uid, clinicId, patientRef } = openInvitation(caller, params.id)
      checkActive(clinicId)
      // Looks at every account's connections, not just this family's: a record has at most one
      // live connection by way of an invitation.
      if (connections.where((one) => one.patientRef === patientRef && !one.endedAt).length > 0) {
        throw conflict('PATIENT_ALREADY_CONNECTED', 'An account is connected to this record')
      }
      invitations.change(id, { status: 'accepted' })
      // Connecting also supersedes a request that this family still has waiting at the same
      // centre.
      return describeConnection(store.connect(uid, patients.get(patientRef)))
    }),

    route(
      'POST',
      '/family/invitations/:id/decline',
      {
        ...BY_ID,
        body: {
          reason: oneOf('wrong_number', 'not_now', 'unknown_clinic', 'other'),
          note: optional(upTo(200)),
        },
      },
      ({ caller, params, body }) => {
        const { id } = openInvitation(caller, params.id)
        invitations.change(id, { status: 'declined', declined: body })
      },
    ),

    route(
      'GET',
      '/family/clinics',
      { bearer: true, query: { q: optional(text()) } },
      ({ caller, query }) => {
        // Called only for its refusal of other personas; the directory itself is the same for each
        // family.
        familyOf(caller)
        const wanted = searchable(query.q ?? '')
        return centres
          .where((one) => one.isActive && one.isListed && searchable(one.name).includes(wanted))
          .map(({ id, name }) => ({ id, name }))
      },
    ),

    route('GET', '/family/clinic-requests', { bearer: true }, ({ caller }) =>
      requests.where(ownedBy(caller)).reverse().map(describeRequest),
    ),

    route(
      'POST',
      '/family/clinic-requests',
      { bearer: true, body: { clinicId: text(), message: optional(upTo(500)) } },
      ({ caller, body: { clinicId, message } }) => {
        const uid = familyOf(caller)
        // A row under the account's uid marks its phone as unverified; no row means that it is
        // fine.
        if (store.unverifiedPhones.find(uid)) {
          throw new Refusal(400, 'Centres call back', { code: 'PHONE_NOT_VERIFIED' })
        }
        // An unknown centre and an unlisted one get the same answer.
        if (!centres.find(clinicId)?.isListed) throw notFound('CLINIC_NOT_LISTED')
        checkActive(clinicId)
        // Whoever did not hear the answer asks again.
        const [waiting] = store.pendingRequests(uid, clinicId)
        // Comes before the cap, so repeating a waiting request works even for a family that has
        // used up its five.
        if (waiting) return describeRequest(waiting)
        // A response from overTheCap is the answer; only when it gives undefined is a request
        // stored.
        return overTheCap(uid) ?? describeRequest(store.ask(uid, clinicId, { message }))
      },
    ),

    route('POST', '/family/clinic-requests/:id/withdraw', BY_ID, ({ caller, params }) => {
      const request = own(caller, requests.find(params.id))
      // Goes by the computed status, so a request that has run out cannot be withdrawn any more.
      if (store.statusOf(request) !== 'pending') {
        throw conflict('REQUEST_NOT_PENDING', 'It waits no more')
      }
      store.settle(request.id, 'withdrawn')
    }),
  ]

  // Due from the full minute on: a request made at 12:00:00 is granted by the staff from 12:01:00,
  // unless it was settled before.
  const isDue = (request: CentreRequest) =>
    store.statusOf(request) === 'pending' &&
    Date.parse(request.createdAt) + ANSWERED_AFTER_MS <= clock.now()

  return {
    base: BASES.authBaseUrl,
    schema: centresSchema,
    seed: seedCentres,
    routes,
    driver: (tools) => createCentresDriver(ground, tools),
    staff: [
      { waiting: () => requests.where(isDue).map(({ id }) => id), finish: (id) => store.grant(id) },
    ],
  } satisfies Service
}
