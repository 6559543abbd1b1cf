/** Where a notification leads. The page and the service worker follow the same rules. */

import { appRelativePath, pageOrigin, pathOf, personaOf } from './app-path.ts'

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

function pushOpenPath(data: PushData, origin = pageOrigin()): string | null {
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
