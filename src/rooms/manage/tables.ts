import { normalizeDigits } from '#lib/digits.ts'

/** The short key of each action's text in the history. */
export const AUDIT_ACTION_KEYS = {
  'room.member.warn': 'warn',
  'room.member.restrict': 'restrict',
  'room.member.restrict.lift': 'restrictLift',
  'room.member.remove': 'remove',
  'room.member.ban': 'ban',
  'room.member.unban': 'unban',
  'room.message.remove': 'messageRemove',
  'room.report.resolve': 'reportResolve',
  'room.report.dismiss': 'reportDismiss',
  'room.appeal.uphold': 'appealUphold',
  'room.appeal.reject': 'appealReject',
  'room.pin.add': 'pinAdd',
  'room.pin.remove': 'unpin',
  'room.controls.readonly': 'controlsReadonly',
  'room.controls.slowmode': 'controlsSlowMode',
  'room.role.assign': 'roleAssign',
  'room.role.remove': 'roleRemove',
  'room.create': 'roomCreate',
  'room.update': 'roomUpdate',
  'room.moderate': 'roomModerate',
  'room.policy.write': 'roomPolicy',
  'room.invite.add': 'inviteAdd',
  'room.message.send': 'messageSend',
  'room.event.create': 'eventCreate',
  'room.event.update': 'eventUpdate',
  'room.event.reschedule': 'eventReschedule',
  'room.event.start': 'eventStart',
  'room.event.end': 'eventEnd',
  'room.event.cancel': 'eventCancel',
  'room.event.pin': 'eventPin',
  'room.event.unpin': 'eventUnpin',
  'room.event.reminder': 'eventReminder',
  'room.event.comment.remove': 'eventCommentRemove',
  'room.event.stage.invite': 'stageInvite',
  'room.event.stage.promote': 'stagePromote',
  'room.event.stage.demote': 'stageDemote',
  'room.event.stage.mute': 'stageMute',
  'room.event.stage.remove': 'stageRemove',
  'room.event.stage.dismiss': 'stageDismiss',
  'room.event.share.grant': 'shareGrant',
  'room.event.share.revoke': 'shareRevoke',
  'room.event.share.start': 'shareStart',
  'room.event.share.stop': 'shareStop',
} as const

/** The class of an entry's dot. Lifting a ban is as red as the ban. */
export function auditActionColour(action: string): string {
  if (action.includes('ban')) return 'bg-error'
  if (action.includes('controls')) return 'bg-teal'
  return action.includes('role') ? 'bg-sage' : 'bg-honey'
}

export const MANAGE_SECTION_TITLES = {
  members: 'manage.rows.members',
  reports: 'manage.rows.queue',
  restricted: 'manage.rows.restricted',
  banned: 'manage.rows.banned',
  controls: 'manage.rows.controls',
  pins: 'manage.rows.pins',
  roles: 'manage.rows.roles',
  history: 'manage.rows.history',
} as const

export type ManageSection = keyof typeof MANAGE_SECTION_TITLES

export const ROOM_REPORT_REASONS = [
  'harassment',
  'spam',
  'inappropriate',
  'privacy',
  'unsafe_advice',
  'other',
] as const

/** How short and how long a pause may be, in minutes. Whatever should last longer is a ban. */
const RESTRICT_BOUNDS = { min: 10, max: 43_200 }

export const RESTRICT_PRESETS = [
  { key: 'd1h', minutes: 60 },
  { key: 'd8h', minutes: 480 },
  { key: 'd1d', minutes: 1440 },
  { key: 'd1w', minutes: 10_080 },
] as const

/** How many minutes each has. */
const RESTRICT_UNITS = { minutes: 1, hours: 60, days: 1440 }
export type RestrictUnit = keyof typeof RESTRICT_UNITS

/** The digits of what was typed, which alone stay in the field of a pause's length. */
export function typedAmount(typed: string): string {
  return normalizeDigits(typed).replace(/\D/g, '')
}

/** Null outside the bounds. */
export function customPauseMinutes(amount: string, unit: RestrictUnit): number | null {
  const minutes = Number(amount) * RESTRICT_UNITS[unit]
  return minutes >= RESTRICT_BOUNDS.min && minutes <= RESTRICT_BOUNDS.max ? minutes : null
}

export const SLOW_MODE_OPTIONS = [
  { key: 's0', seconds: 0 },
  { key: 's10', seconds: 10 },
  { key: 's30', seconds: 30 },
  { key: 's60', seconds: 60 },
  { key: 's300', seconds: 300 },
] as const

/** A report in one of these states wears a `Badge` with the same text, in this tone. */
export const REPORT_FILTERS = [
  { state: 'all', key: 'fAll', tone: 'neutral' },
  { state: 'new', key: 'fNew', tone: 'honey' },
  { state: 'reviewing', key: 'fReviewing', tone: 'info' },
  { state: 'resolved', key: 'fResolved', tone: 'success' },
  { state: 'dismissed', key: 'fDismissed', tone: 'neutral' },
] as const
