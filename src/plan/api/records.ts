import { DEFAULT_TIME_ZONE, isValidTimeZone } from '#core/time/time-zones.ts'
import { withoutDirectionOverrides } from '#lib/direction-overrides.ts'
import {
  fieldsOf,
  flagOf,
  numberOf,
  oneOf,
  nonBlankTextOrNull as text,
  textsOf,
} from '#lib/readers.ts'

/** Whose plan it is, and about whom: the centre and the child. */
export interface PlanRef {
  ownerRef: string
  subjectRef: string
}

export interface PlanConnection extends PlanRef {
  connectionId: string
  state: 'accepted' | 'ended'
  acceptedAt: string | null
  endedAt: string | null
}

const TERMINAL_SESSION_STATUSES = ['completed', 'cancelled', 'missed', 'incomplete'] as const
const SESSION_STATUSES = [
  'upcoming',
  'starting_soon',
  'in_progress',
  'awaiting_update',
  ...TERMINAL_SESSION_STATUSES,
  'no_longer_updating',
] as const
const TASK_STATUSES = ['to_do', 'due_today', 'completed', 'overdue'] as const
const STEP_MODES = ['in_clinic', 'off_site', 'online'] as const

type SessionStatus = (typeof SESSION_STATUSES)[number]
type TaskStatus = (typeof TASK_STATUSES)[number]

interface StepSchedule {
  kind: string | null
  date: string | null
  startsAt: string
  endsAt: string | null
  /** Always one that this platform knows. */
  timezone: string
}

/** A session or a home task. What belongs to the other type is null or false. */
export interface AgendaStep {
  id: string
  type: 'session' | 'home_task'
  title: string
  status: SessionStatus | TaskStatus
  schedule: StepSchedule | null
  rescheduled: boolean
  joinAvailable: boolean
  author: { name: string; role: string } | null
  meta: {
    service: string | null
    practitioner: string | null
    mode: (typeof STEP_MODES)[number] | null
    notes: string | null
    group: boolean
  }
}

export interface AgendaDay {
  /** "YYYY-MM-DD" */
  day: string
  count: number
  needsAction: boolean
}

/** The first and the last day that hold anything. */
export interface PlanHorizon {
  earliest: string | null
  latest: string | null
}

export interface StepProgress {
  id: string
  note: string | null
  attachmentRefs: string[]
  recordedAt: string
}

export interface EvidenceUploadTicket {
  attachmentId: string
  uploadUrl: string | null
  method: string
  requiredHeaders: Record<string, string>
}

export interface EvidenceLink {
  url: string
  filename: string | null
  kind: 'image' | 'video' | null
  contentType: string | null
}

const name = (value: unknown) => text(withoutDirectionOverrides(text(value) ?? ''))

export const isTerminalSessionStatus = (status: AgendaStep['status']) =>
  oneOf(TERMINAL_SESSION_STATUSES, status) !== null

export function normalizePlanConnection(value: unknown): PlanConnection | null {
  const row = fieldsOf(value)
  const [ownerRef, subjectRef] = [text(row.ownerRef), text(row.subjectRef)]
  const connectionId = text(row.connectionId)
  const state = oneOf(['accepted', 'ended'], row.state)
  if (!ownerRef || !subjectRef || !connectionId || !state) return null
  const [acceptedAt, endedAt] = [text(row.acceptedAt), text(row.endedAt)]
  return { ownerRef, subjectRef, connectionId, state, acceptedAt, endedAt }
}

function validTimeZoneOr(zone: string | null): string | null {
  return zone && (isValidTimeZone(zone) ? zone : DEFAULT_TIME_ZONE)
}

function normalizeSchedule(value: unknown): StepSchedule | null {
  const row = fieldsOf(value)
  const startsAt = text(row.startsAt)
  const timezone = validTimeZoneOr(text(row.timezone))
  if (!startsAt || !timezone) return null
  return {
    kind: text(row.kind),
    date: text(row.date),
    startsAt,
    endsAt: text(row.endsAt),
    timezone,
  }
}

export function normalizeAgendaStep(value: unknown): AgendaStep | null {
  const row = fieldsOf(value)
  const [id, title] = [text(row.id), text(row.title)]
  const type = oneOf(['session', 'home_task'], row.stepTypeKey)
  const isSession = type === 'session'
  const status = oneOf<AgendaStep['status']>(
    isSession ? SESSION_STATUSES : TASK_STATUSES,
    row.status,
  )
  if (!id || !title || !type || !status) return null

  const ofSession = fieldsOf(isSession && row.metadata)
  const ofTask = fieldsOf(!isSession && row.metadata)
  const author = fieldsOf(!isSession && fieldsOf(row.provenance).authorDisplay)
  const [authorName, role] = [name(author.name), text(author.role)]
  return {
    id,
    type,
    title,
    status,
    schedule: normalizeSchedule(row.schedule),
    rescheduled: flagOf(row.rescheduled),
    joinAvailable: isSession && flagOf(row.joinAvailable),
    author: authorName && role ? { name: authorName, role } : null,
    meta: {
      service: isSession ? (text(ofSession.service) ?? title) : null,
      practitioner: name(ofSession.practitioner),
      mode: oneOf(STEP_MODES, ofSession.mode),
      notes: text(ofTask.notes),
      group: flagOf(ofSession.group),
    },
  }
}

export function normalizeAgendaDay(value: unknown): AgendaDay | null {
  const row = fieldsOf(value)
  const day = text(row.day)
  return day ? { day, count: numberOf(row.count), needsAction: flagOf(row.needsAction) } : null
}

export function normalizeHorizon(value: unknown): PlanHorizon {
  const { earliest, latest } = fieldsOf(value)
  return { earliest: text(earliest), latest: text(latest) }
}

export function normalizeStepProgress(value: unknown): StepProgress | null {
  const row = fieldsOf(value)
  const [id, recordedAt] = [text(row.id), text(row.recordedAt)]
  if (!id || !recordedAt) return null
  return { id, note: text(row.note), attachmentRefs: textsOf(row.attachmentRefs), recordedAt }
}

export function normalizeUploadTicket(value: unknown): EvidenceUploadTicket | null {
  const row = fieldsOf(value)
  const attachmentId = text(row.attachmentId)
  if (!attachmentId) return null
  const headers = Object.entries(fieldsOf(row.requiredHeaders)).filter(
    (header): header is [string, string] => typeof header[1] === 'string',
  )
  return {
    attachmentId,
    uploadUrl: text(row.uploadUrl),
    method: text(row.method) ?? 'PUT',
    requiredHeaders: Object.fromEntries(headers),
  }
}

export function normalizeEvidenceLink(value: unknown): EvidenceLink | null {
  const row = fieldsOf(value)
  const url = text(row.url)
  if (!url) return null
  const kind = oneOf(['image', 'video'], row.kind)
  return { url, filename: name(row.filename), kind, contentType: text(row.contentType) }
}
