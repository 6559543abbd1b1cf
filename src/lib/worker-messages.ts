/** What the service worker says to open pages, and what they make of it. */

import type { PushData } from './push-target.ts'

/** A push has come while the page is visible. It says on the port whether it can tell of it now. */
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

/** The open app hears of these over its sockets. */
const TOLD_IN_REAL_TIME = ['chat.message', 'room.message', 'call.invite', 'call.cancelled']

const REPORTED_BY_PAGES: readonly unknown[] = [
  ...TOLD_IN_REAL_TIME,
  ...Object.keys(PUSH_TOAST_KEYS),
]

/** Whatever else comes, a medicine's reminder above all, would be seen nowhere in the open app. */
export function isReportedByPages({ type, conversationId }: PushData): boolean {
  // The first pushes of the chat had no type.
  return type === undefined ? Boolean(conversationId) : REPORTED_BY_PAGES.includes(type)
}
