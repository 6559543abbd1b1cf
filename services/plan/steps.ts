import { addDays, dayIn, instantOf, iso, MINUTE_MS } from '../centres/calendar.ts'
import { type Connection, createCentreStore, familyOf, notFound } from '../centres/store.ts'
import type { Ground } from '../ground/ground.ts'
import { recordsIn, recordTables } from '../ground/records.ts'
import type { Caller } from '../ground/router.ts'

const JOIN_WINDOW_MS = 15 * MINUTE_MS

export const stepsSchema = recordTables('planSessions', 'planTasks', 'planProgress')

interface Planned {
  id: string
  patientRef: string
  title: string
  startsAt: number
  timezone: string
  createdAt: number
  /** The name of whoever holds the session, or gave the task. */
  practitioner?: string
  /** It moves with the days, so that kept data stay as on their first day. */
  isSeed?: boolean
}

/** The family sees it as a step of the plan, its practitioner as a booking. */
export interface Session extends Planned {
  endsAt: number
  state: 'scheduled' | 'in_progress' | 'completed' | 'cancelled' | 'no_show' | 'incomplete'
  mode: 'in_clinic' | 'off_site' | 'online'
  /** Of an online session: "hosted", or an address elsewhere. */
  destination?: string
  /** Made when it is first needed. */
  hosted?: { roomId: string; eventId: string }
  /** Its practitioner is played by the services. */
  isScripted?: boolean
  practitionerUid?: string
  rescheduled?: boolean
  isGroup?: boolean
  /** An assessment, whose own form stands in for a report. */
  needsArtefact?: boolean
  report?: { deliveredAt: string; notes?: string; outcomeNotes?: string }
  incompleteReason?: string
  feedback?: 'skipped' | Record<string, string | number | undefined>
}

export interface Task extends Planned {
  role?: string
  notes?: string
  /** The family sees it, but somebody else is to do it. */
  isForOthers?: boolean
}

interface Progress {
  id: string
  stepId: string
  note?: string
  attachmentRefs: string[]
  recordedAt: string
}

export interface When {
  /** Days from today in the step's zone, or a day such as "2026-03-21". */
  day?: number | string
  /** On the clocks of the step's zone, such as "16:30". */
  at?: string
  /** In place of both: from now. */
  inMinutes?: number
}

export type NewSession = Partial<Session> & When & { minutes?: number }
export type NewTask = Partial<Task> & When

const SETTLED = {
  completed: 'completed',
  cancelled: 'cancelled',
  no_show: 'missed',
  incomplete: 'incomplete',
} as const

export const isOpen = ({ state }: Session) => state === 'scheduled' || state === 'in_progress'
export const byStart = (a: Planned, b: Planned) => a.startsAt - b.startsAt
export const dayOf = ({ startsAt, timezone }: Planned) => dayIn(startsAt, timezone)

/** What centres have planned for their patients, and how it stands at this moment. */
export function createSteps(ground: Ground) {
  const { db, clock, random } = ground
  const { centres, patients, linkOf } = createCentreStore(ground)
  const sessions = recordsIn<Session>(db, 'planSessions')
  const tasks = recordsIn<Task>(db, 'planTasks')
  const progress = recordsIn<Progress>(db, 'planProgress')

  function planned<Given extends Partial<Planned>>(patientRef: string, step: Given & When) {
    const { day = 0, at = '00:00', inMinutes, ...given } = step
    const timezone = step.timezone ?? centres.get(patients.get(patientRef).clinicId).timezone
    const now = clock.now()
    const date = typeof day === 'string' ? day : addDays(dayIn(now, timezone), day)
    const startsAt =
      inMinutes === undefined ? instantOf(date, at, timezone) : now + inMinutes * MINUTE_MS
    return { id: random.id(), patientRef, timezone, startsAt, createdAt: now, ...given }
  }

  function addSession(patientRef: string, { minutes = 45, ...given }: NewSession): Session {
    const step = planned(patientRef, { at: '16:00', ...given })
    const endsAt = step.startsAt + minutes * MINUTE_MS
    const mode = given.destination ? 'online' : 'in_clinic'
    const report = given.state === 'completed' ? { deliveredAt: iso(endsAt) } : undefined
    return sessions.put({ title: 'گفتاردرمانی', state: 'scheduled', mode, endsAt, report, ...step })
  }

  /** The newest first. */
  const progressOf = (stepId: string) => progress.where((one) => one.stepId === stepId).reverse()

  function sessionStatus(session: Session, { endedAt }: Connection) {
    const { state, startsAt, endsAt } = session
    const now = clock.now()
    if (state !== 'scheduled' && state !== 'in_progress') return SETTLED[state]
    if (endedAt) return 'no_longer_updating'
    if (now >= endsAt) return 'awaiting_update'
    if (state === 'in_progress' || now >= startsAt) return 'in_progress'
    return now >= startsAt - JOIN_WINDOW_MS ? 'starting_soon' : 'upcoming'
  }

  function taskStatus(task: Task) {
    if (progressOf(task.id).length > 0) return 'completed'
    const [due, today] = [dayOf(task), dayIn(clock.now(), task.timezone)]
    if (due === today) return 'due_today'
    return due < today ? 'overdue' : 'to_do'
  }

  /** What a centre plans after the end of a connection is none of the family's business. */
  const isSeenOver = (link: Connection, step: Planned) =>
    step.patientRef === link.patientRef &&
    (!link.endedAt || step.createdAt <= Date.parse(link.endedAt))

  return {
    sessions,
    tasks,
    progress,
    progressOf,
    addSession,
    sessionStatus,
    taskStatus,
    isSeenOver,

    addTask: (patientRef: string, given: NewTask): Task =>
      tasks.put({ title: 'چیدن حلقه‌ها', ...planned(patientRef, given) }),

    record: (stepId: string, given: Partial<Progress> = {}) =>
      progress.put({
        id: random.id(),
        stepId,
        recordedAt: iso(clock.now()),
        ...given,
        attachmentRefs: given.attachmentRefs ?? [],
      }),

    /** Moves a session, which stays as long as it was. */
    move(id: string, startsAt: number, changes: Partial<Session> = {}): Session {
      const before = sessions.get(id)
      const endsAt = startsAt + before.endsAt - before.startsAt
      return sessions.change(id, { startsAt, endsAt, ...changes })
    },

    canBeJoined: (session: Session, link: Connection) =>
      session.mode === 'online' &&
      Boolean(session.destination) &&
      ['starting_soon', 'in_progress'].includes(sessionStatus(session, link)),

    /** A step with the connection over which the caller sees it. */
    seenBy<Step extends Planned>(caller: Caller, step: Step | undefined) {
      const link = step && linkOf(familyOf(caller), step.patientRef)
      if (!step || !link || !isSeenOver(link, step)) throw notFound('step_not_found')
      return { step, link }
    },
  }
}
