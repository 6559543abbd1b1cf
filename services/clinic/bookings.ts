/*
 * Answers the calls with which a practitioner works through a day at one centre: list the
 * bookings, look at one, start it, and close it as delivered or incomplete. Handlers for a single
 * booking go through own, which has centreOf settle the token, the membership and the centre, and
 * then ties the session to that centre and to the caller. The state of the session decides what
 * may follow: an open one can be started, and one in progress can be closed. Sessions, patients
 * and memberships are read from their stores at each call, so nothing is remembered here in
 * between.
 */
import { iso } from '../centres/calendar.ts'
import { type Centre, createCentreStore, notFound } from '../centres/store.ts'
import {
  listOf,
  Malformed,
  moment,
  oneOf,
  optional,
  type Rule,
  record,
  text,
  wholeNumber,
} from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { type Caller, Refusal, route } from '../ground/router.ts'
import { conflict } from '../journey/store.ts'
import { byStart, createSteps, isOpen, type Session } from '../plan/steps.ts'
import { createMembers } from './members.ts'

const filter = <Value>(field: string, op: string, value: Rule<Value>) =>
  record({ field: oneOf(field), op: oneOf(op), value })

/**
 * The filters pass as they are at first, because each position has a shape of its own, which
 * bookingsQuery checks next. The sort has one permitted value; it is checked and then not read.
 */
const search = record({
  filters: listOf((one) => one, 3),
  sort: listOf(record({ field: oneOf('startsAt'), dir: oneOf('asc') }), 1),
  limit: wholeNumber(1, 101),
})

/** Of all that the real service can be asked, the one question that the client has. */
function bookingsQuery(value: unknown, name: string) {
  const json = text()(value, name)
  let parsed: unknown
  try {
    parsed = JSON.parse(json)
  } catch {
    throw new Malformed(name, 'must be JSON')
  }
  const { filters, limit } = search(parsed, name)
  // Filters are read by position: time range, practitioner, status. The same three in another
  // order are refused.
  const range = filter('startsAt', 'between', listOf(moment, 2))(filters[0], `${name}.filters[0]`)
  const who = filter('practitionerUid', 'eq', text())(filters[1], `${name}.filters[1]`)
  // Checks the wording alone. The status takes no part in the selection, so sessions of every
  // state are listed, each with its executionStatus.
  filter('status', 'eq', oneOf('booked'))(filters[2], `${name}.filters[2]`)
  const [from, to] = range.value.map(Date.parse)
  // A range with a single instant leaves `to` undefined and ends here.
  if (from === undefined || to === undefined) throw new Malformed(name, 'must name two instants')
  return { from, to, uid: who.value, limit }
}

/**
 * Returned and not thrown, so that each caller writes the throw itself and TypeScript narrows the
 * values after it.
 */
const denied = (code = 'PERMISSION_DENIED') => new Refusal(403, 'Not for you to do', { code })
const notActive = () => conflict('BOOKING_NOT_ACTIVE', 'The booking is past this step')
/**
 * The flag s lets the dot match line breaks; without it a report of several lines would be
 * refused.
 */
const reportText = optional(text(/^.{1,8000}$/s, 'must be 1 to 8000 characters'))

interface Call {
  caller: Caller
  headers: Headers
}

/** A practitioner's own day at a centre. Only the token of the context "specialist" is taken. */
export function createBookings(ground: Ground) {
  const { centres, patients } = createCentreStore(ground)
  const { sessions } = createSteps(ground)
  const members = createMembers(ground)

  function specialist({ uid, apc }: Caller): string {
    if (apc !== 'specialist') throw new Malformed('header authorization', 'is no clinic token')
    return uid
  }

  function centreOf({ caller, headers }: Call): Centre {
    const uid = specialist(caller)
    const clinicId = headers.get('x-clinic-id')
    if (!clinicId) throw new Refusal(400, 'Name a clinic', { code: 'CLINIC_CONTEXT_REQUIRED' })
    // Looked up at each call, so a suspension takes effect at once, even while the token is still
    // good. No membership and a suspended one both give 403, but with different codes.
    const member = members.find(uid, clinicId)
    if (!member) throw denied('CLINIC_CONTEXT_INVALID')
    if (member.status !== 'active') throw denied()
    const centre = centres.get(clinicId)
    if (!centre.isActive) throw denied('CLINIC_INACTIVE')
    return centre
  }

  // A session is placed through its patient: it belongs to the centre where the patient is.
  const isAt = (centre: Centre, session: Session) =>
    patients.get(session.patientRef).clinicId === centre.id

  function own(call: Call & { params: { id: string } }): Session {
    const centre = centreOf(call)
    const session = sessions.find(call.params.id)
    // A booking of another centre gets the same answer as an unknown id. A colleague's booking at
    // this centre gets 403 instead, which is why the practitioner is compared afterwards.
    if (!session || !isAt(centre, session)) throw notFound('BOOKING_NOT_FOUND')
    if (session.practitionerUid !== call.caller.uid) throw denied()
    return session
  }

  function describe(session: Session) {
    // The patient's id moves up a level and clinicId is left out; all other fields go to the
    // client as `patient`. Group sessions that start at the same instant share one groupSessionId,
    // since it is made from startsAt.
    const { id: patientId, clinicId, ...patient } = patients.get(session.patientRef)
    return {
      id: session.id,
      patientId,
      patient,
      service: { name: session.title },
      practitionerUid: session.practitionerUid,
      startsAt: iso(session.startsAt),
      endsAt: iso(session.endsAt),
      locationType: session.mode,
      executionStatus: session.state,
      groupSessionId: session.isGroup ? `group-${session.startsAt}` : null,
    }
  }

  const atClinic = { bearer: true, headers: ['x-clinic-id'] } as const
  const byId = { ...atClinic, params: { id: text() } }

  return [
    route('GET', '/v1/me/authz', { bearer: true }, ({ caller }) => ({
      uid: specialist(caller),
      memberships: members.of(caller.uid).map(({ clinicId, status }) => {
        // Suspended memberships and inactive centres are listed too, with their status. The call
        // needs no x-clinic-id, so a client can learn here which centres it may name.
        const { isActive, name } = centres.get(clinicId)
        return { clinicId, status, clinicActive: isActive, displayName: name }
      }),
    })),

    route('GET', '/v1/clinic', atClinic, (call) => {
      const { id, timezone } = centreOf(call)
      return { id, settings: { timezone } }
    }),

    route('GET', '/v1/bookings', { ...atClinic, query: { query: bookingsQuery } }, (call) => {
      const centre = centreOf(call)
      const { from, to, uid, limit } = call.query.query
      // Somebody else's uid is refused outright, not answered with an empty list.
      if (uid !== call.caller.uid) throw denied()
      // The range includes its start and excludes its end: a session at exactly `to` falls to the
      // next day and is not listed twice.
      const items = sessions
        .where((one) => one.practitionerUid === uid && one.startsAt >= from && one.startsAt < to)
        .filter((one) => isAt(centre, one))
      // Sorted before it is cut, so a limit of 2 keeps the two earliest. The sort works in place,
      // on the new array that filter made.
      return { items: items.sort(byStart).slice(0, limit).map(describe) }
    }),

    route('GET', '/v1/bookings/:id', byId, (call) => describe(own(call))),

    route('GET', '/v1/bookings/:id/workflow', byId, (call) => {
      if (!own(call).needsArtefact) throw notFound('WORKFLOW_NOT_FOUND')
      return { workflow: { requiresArtifactCompletion: true } }
    }),

    route('POST', '/v1/bookings/:id/start', { ...byId, body: {} }, (call) => {
      const session = own(call)
      if (!isOpen(session)) throw notActive()
      // Comes after the check of the state, so a finished booking of an unregistered patient is
      // answered with BOOKING_NOT_ACTIVE.
      if (!patients.get(session.patientRef).registered) throw denied()
      return describe(sessions.change(session.id, { state: 'in_progress' }))
    }),

    route(
      'POST',
      '/v1/bookings/:id/delivered-session',
      { ...byId, body: { notes: reportText, outcomeNotes: reportText } },
      (call) => {
        const { id, state, isGroup, needsArtefact } = own(call)
        // Tested before the general case, so that a client that repeats a delivery can tell it
        // from a booking that was never started.
        if (state === 'completed') throw conflict('ALREADY_DELIVERED', 'It was recorded before')
        if (state !== 'in_progress') throw notActive()
        // Spaces alone pass reportText but count as nothing here: notes of "  " without
        // outcomeNotes give 422, unless the session is a group or needs an artefact.
        if (!call.body.notes?.trim() && !call.body.outcomeNotes?.trim()) {
          const extra = { code: 'SESSION_REPORT_REQUIRED' }
          if (!isGroup && !needsArtefact) throw new Refusal(422, 'Write something', extra)
        }
        // Read once, so the stored report and the answer carry the same instant. The stored report
        // is also what makes the session appear among those that the family is asked about.
        const deliveredAt = iso(ground.clock.now())
        sessions.change(id, { state: 'completed', report: { ...call.body, deliveredAt } })
        return { id, deliveredAt }
      },
    ),

    route(
      'POST',
      '/v1/bookings/:id/incomplete',
      { ...byId, body: { reason: text(/^.{2,1000}$/s, 'must be 2 to 1000 characters') } },
      (call) => {
        const { id, state } = own(call)
        if (state !== 'in_progress') throw notActive()
        // No report is written on this path, so the family gets no questions about the session.
        const incompleteReason = call.body.reason
        return describe(sessions.change(id, { state: 'incomplete', incompleteReason }))
      },
    ),
  ]
}
