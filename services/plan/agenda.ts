/*
 * Answers what a family may see of a centre's plan, and opens its online sessions. The reading
 * routes go through `planOf`, which first finds the connection between family and patient and then
 * gathers the sessions and tasks visible over it. `between` cuts that list to a range and
 * `describe` gives each step its outward form; the day view is computed from the same result, so
 * the two agree. Joining takes its own way, from the step to its connection. Nothing is kept here:
 * statuses are worked out for each request.
 */
import { DAY_MS, iso } from '../centres/calendar.ts'
import { type Connection, createCentreStore, familyOf, notFound } from '../centres/store.ts'
import { Malformed, moment, text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { type Caller, Refusal, route } from '../ground/router.ts'
import { byIdAndVerb, conflict } from '../journey/store.ts'
import { createHosting } from './hosted.ts'
import { byStart, createSteps, dayOf, type Session, type Task } from './steps.ts'

/**
 * Exactly 31 days are still accepted.
 */
const LONGEST_RANGE_MS = 31 * DAY_MS

/** A centre's plan as the family reads it, and the way into its online sessions. */
export function createAgenda(ground: Ground) {
  const { connections, linkOf } = createCentreStore(ground)
  const steps = createSteps(ground)
  const hosting = createHosting(ground)

  // Only sessions have `endsAt`, so its presence tells the two kinds apart, here and in
  // `describe`. A task fills a whole day and gets null as its end.
  const scheduleOf = (step: Session | Task) => ({
    kind: 'endsAt' in step ? 'timed' : 'all_day',
    date: dayOf(step),
    startsAt: iso(step.startsAt),
    endsAt: 'endsAt' in step ? iso(step.endsAt) : null,
    timezone: step.timezone,
  })

  // A session's status and whether it can be joined depend on the connection too, so the link is
  // passed along; a task's status comes from the task alone.
  function describe(step: Session | Task, link: Connection) {
    const { id, title, practitioner } = step
    const common = { id, title, schedule: scheduleOf(step) }
    if ('endsAt' in step) {
      return {
        ...common,
        stepTypeKey: 'session',
        status: steps.sessionStatus(step, link),
        rescheduled: step.rescheduled ?? false,
        joinAvailable: steps.canBeJoined(step, link),
        metadata: { service: title, practitioner, mode: step.mode, group: step.isGroup ?? false },
      }
    }
    return {
      ...common,
      stepTypeKey: 'home_task',
      status: steps.taskStatus(step),
      joinAvailable: false,
      metadata: { notes: step.notes },
      provenance: { authorDisplay: practitioner ? { name: practitioner, role: step.role } : null },
    }
  }

  function planOf(caller: Caller, subjectRef: string, ownerRef: string) {
    const link = linkOf(familyOf(caller), subjectRef)
    // Without a link the left side is undefined and differs from any centre. An unknown patient,
    // another family's patient and the wrong centre thus get the same 404.
    if (link?.clinicId !== ownerRef) throw notFound('connection_not_found')
    const isSeen = (step: Session | Task) => steps.isSeenOver(link, step)
    const all = [...steps.sessions.where(isSeen), ...steps.tasks.where(isSeen)].sort(byStart)
    return { link, all }
  }

  function between(
    caller: Caller,
    subjectRef: string,
    query: { ownerRef: string; from: string; to: string },
  ) {
    const [from, to] = [Date.parse(query.from), Date.parse(query.to)]
    // Negating the whole condition also refuses a date that could not be parsed, since comparisons
    // with NaN are false.
    if (!(from < to && to - from <= LONGEST_RANGE_MS)) {
      throw new Malformed('query.to', 'must lie after from, by 31 days at most')
    }
    const { link, all } = planOf(caller, subjectRef, query.ownerRef)
    // The start of the range belongs to it and the end does not, so a step on the border of two
    // adjoining ranges appears in one of them. What counts is when a step starts, not how long it
    // lasts.
    return all
      .filter(({ startsAt }) => startsAt >= from && startsAt < to)
      .map((step) => describe(step, link))
  }

  const person = '/v1/persons/:subjectRef'
  const ofPerson = { bearer: true, params: { subjectRef: text() } } as const
  const inRange = { ...ofPerson, query: { ownerRef: text(), from: moment, to: moment } }

  return [
    route('GET', '/v1/connections', { bearer: true }, ({ caller }) => {
      const uid = familyOf(caller)
      return connections
        .where((one) => one.uid === uid)
        .reverse()
        .map(({ id, clinicId, patientRef, acceptedAt, endedAt }) => ({
          connectionId: id,
          ownerRef: clinicId,
          subjectRef: patientRef,
          state: endedAt ? 'ended' : 'accepted',
          acceptedAt,
          endedAt,
        }))
    }),

    route('GET', `${person}/agenda`, inRange, ({ caller, params, query }) =>
      between(caller, params.subjectRef, query),
    ),

    route('GET', `${person}/agenda-days`, inRange, ({ caller, params, query }) => {
      // `Map.groupBy` keeps the order of first appearance, and the steps are sorted by start. Days
      // without steps are left out.
      const days = Map.groupBy(between(caller, params.subjectRef, query), (s) => s.schedule.date)
      return [...days].map(([day, all]) => ({
        day,
        count: all.length,
        needsAction: all.some(
          ({ status, joinAvailable }) =>
            joinAvailable || status === 'due_today' || status === 'overdue',
        ),
      }))
    }),

    route(
      'GET',
      `${person}/horizon`,
      { ...ofPerson, query: { ownerRef: text() } },
      ({ caller, params, query }) => {
        // Uses the whole visible plan, not a range. The days are sorted as text, so they must be
        // written with the year first; an empty plan gives null for both ends.
        const days = planOf(caller, params.subjectRef, query.ownerRef).all.map(dayOf).sort()
        return { earliest: days[0] ?? null, latest: days.at(-1) ?? null }
      },
    ),

    route('POST', '/v1/steps/:act', byIdAndVerb('join'), ({ caller, params }) => {
      // For a path ending in 'talk:join', `params.act[0]` is 'talk'.
      const { step, link } = steps.seenBy(caller, steps.sessions.find(params.act[0]))
      // The order of the checks decides the answer: a session that is over, on an ended
      // connection, gives 403 and not the 409 of a closed door.
      if (link.endedAt) throw new Refusal(403, 'It has ended', { code: 'connection_ended' })
      if (step.mode !== 'online') throw new Refusal(422, 'It is not online', { code: 'not_online' })
      if (!steps.canBeJoined(step, link)) throw conflict('not_open', 'It cannot be joined now')
      // 'hosted' marks a session held in a room of this program, whose place comes from `hosting`;
      // any other destination is handed out as the address itself.
      if (step.destination === 'hosted') {
        return { descriptor: { kind: 'quorel_hosted', ...hosting.open(step.id).place } }
      }
      return { descriptor: { kind: 'external_url', url: step.destination } }
    }),
  ]
}
