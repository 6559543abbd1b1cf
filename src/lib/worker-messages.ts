/** What the service worker says to open pages, and what they make of it. */

import { isKeyOf, lookUp } from './look-up.ts'
import type { PushData } from './push-target.ts'

/** A push has come while a page is visible. The page says on the message's port whether it shows it. */
export const PUSH_MESSAGE = 'quorel:push'

/** A notification was tapped. A page that opens its `path` says so on the message's port. */
export const OPEN_MESSAGE = 'quorel:open'

/** Notifications without a place of their own in the open app: each becomes a toast. */
export const PUSH_TOAST_KEYS = {
  'security.signin_new_device': 'securitySignin',
  'security.contact_changed': 'securityContact',
  'account.deletion_requested': 'deletionRequested',
  'account.deletion_reminder': 'deletionReminder',
  'account.deletion_cancelled': 'deletionCancelled',
  'account.practitioner_verified': 'practitionerVerified',
  'account.practitioner_rejected': 'practitionerRejected',
  'clinic.schedule_tomorrow': 'clinicSchedule',
  'clinic.session_reminder': 'clinicSessionReminder',
  'clinic.session_changed': 'clinicSessionChanged',
  'clinic.report_ready': 'clinicReport',
  'assistant.reply_ready': 'assistantReply',
  'assistant.checkin': 'assistantCheckin',
  'skills.step_confirmed': 'skillsStep',
} as const

/** Notifications of what the open app hears over its sockets. */
const TOLD_IN_REAL_TIME: Readonly<Record<string, 'call' | 'message'>> = {
  'call.invite': 'call',
  'call.cancelled': 'call',
  'chat.message': 'message',
  'room.message': 'message',
}

/**
 * Where an open page shows a push. It has no place for any other, a medicine's reminder above all: those
 * always need a notification.
 */
export function surfaceOf({ type, conversationId }: PushData): 'call' | 'message' | 'toast' | null {
  // The first pushes of the chat had no type.
  if (type === undefined) return conversationId ? 'message' : null
  if (isKeyOf(PUSH_TOAST_KEYS, type)) return 'toast'
  return lookUp(TOLD_IN_REAL_TIME, type) ?? null
}
