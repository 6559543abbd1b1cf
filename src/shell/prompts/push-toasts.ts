import { type PushData, pushOpenTarget } from '#lib/push-target.ts'

/** Notifications without a place of their own in the open app; all others show there by themselves. */
const PUSH_TOAST_KEYS = {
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

type PushToastKey = (typeof PUSH_TOAST_KEYS)[keyof typeof PUSH_TOAST_KEYS]

/** Both texts are in the common catalogue. */
interface PushToastRule {
  titleKey: `pushToast.${PushToastKey}.title`
  bodyKey: `pushToast.${PushToastKey}.body`
  /** What the toast opens. */
  path: string
}

/** A map finds no "toString" and no other name that every object has. */
const keyByType = new Map<unknown, PushToastKey>(Object.entries(PUSH_TOAST_KEYS))

/** What the service worker hands to an open page in place of a notification of the system. */
export function unwrapPushMessage(message: unknown): unknown {
  const { kind, data = null } = Object(message)
  return kind === 'quorel:push' ? data : null
}

export function pushToastFor(data: unknown): PushToastRule | null {
  const push: PushData = Object(data)
  const key = keyByType.get(push.type)
  if (!key) return null
  return {
    titleKey: `pushToast.${key}.title`,
    bodyKey: `pushToast.${key}.body`,
    path: pushOpenTarget(push) ?? '/',
  }
}
