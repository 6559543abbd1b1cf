/** Where a notification leads. The page and the service worker follow the same rules. */

/** Notifications that this build can open; a newer service may send others. */
const KNOWN_PUSH_TYPES: readonly unknown[] = [
  'chat.message',
  'room.message',
  'room.event.reminder',
  'call.invite',
  'call.cancelled',
  'care.escalation',
  'system',
  'ticket.update',
  'feature.suggestion',
  'safety.alert',
  'circle.invitation',
  'medication.reminder_due',
  'plan.session_upcoming',
  'plan.session_starting_soon',
  'plan.task_due_today',
  'plan.session_changed',
  'room.event.registered',
  'room.event.started',
  'room.event.rescheduled',
  'room.event.cancelled',
  'room.event.scheduled',
  'room.event.hand_raised',
  'room.event.recording_ready',
  'room.report.filed',
  'care.task_assigned',
  'care.task_due',
  'care.task_completed',
  'care.connection_started',
  'care.connection_ended',
  'security.signin_new_device',
  'security.contact_changed',
  'account.deletion_requested',
  'account.deletion_reminder',
  'account.deletion_cancelled',
  'account.practitioner_verified',
  'account.practitioner_rejected',
  'clinic.schedule_tomorrow',
  'clinic.session_reminder',
  'clinic.session_changed',
  'clinic.report_ready',
  'assistant.reply_ready',
  'assistant.checkin',
  'skills.step_confirmed',
]

/** What a notification carries. It came over the network: nothing about it is certain. */
export interface PushData {
  type?: unknown
  /** A path inside the app. */
  url?: unknown
  /** The persona that it is for. */
  apc?: unknown
  conversationId?: unknown
  conversationType?: unknown
}

const LONGEST_PATH = 2048

const pageOrigin = () => globalThis.location?.origin ?? ''

const pathOf = ({ pathname, search, hash }: URL) => `${pathname}${search}${hash}`

const isUnsafe = (character: string) =>
  character === '\\' || character < ' ' || character === '\u007f'

/**
 * The path, when it stays inside the app. A browser takes "//host" for another site, and also finds
 * one in "/.//host", once the dot is resolved.
 */
export function appRelativePath(value: unknown, origin = pageOrigin()): string | null {
  if (typeof value !== 'string' || value.length > LONGEST_PATH) return null
  if (!value.startsWith('/') || value.startsWith('//') || [...value].some(isUnsafe)) return null
  try {
    const url = new URL(value, origin)
    return url.origin === origin && !url.pathname.startsWith('//') ? pathOf(url) : null
  } catch {
    return null
  }
}

/** The persona behind a code; "guardian" is the client's own word for a family. @public */
export function personaOf(code: unknown): 'family' | 'practitioner' | null {
  if (code === 'family' || code === 'guardian') return 'family'
  return code === 'practitioner' ? code : null
}

/** @public */
export function pushOpenPath(data: PushData, origin = pageOrigin()): string | null {
  const path = appRelativePath(data.url, origin)
  const persona = personaOf(data.apc)
  if (path === null || persona === null) return path
  const url = new URL(path, origin)
  url.searchParams.set('apc', persona)
  return pathOf(url)
}

/** The path that a notification opens; for an unknown kind, the home of its persona. */
export function pushOpenTarget(data: PushData, origin = pageOrigin()): string | null {
  if (typeof data.type === 'string' && !KNOWN_PUSH_TYPES.includes(data.type)) {
    const persona = personaOf(data.apc)
    return persona ? `/?apc=${persona}` : '/'
  }
  return pushOpenPath(data, origin)
}

export function personaFromQuery(query: string): 'guardian' | 'practitioner' | null {
  const persona = personaOf(new URLSearchParams(query).get('apc'))
  return persona === 'family' ? 'guardian' : persona
}

export function stripApcParam(query: string): string {
  const params = new URLSearchParams(query)
  params.delete('apc')
  const rest = params.toString()
  return rest ? `?${rest}` : ''
}
