/*
 * Puts the service's codes for reasons, roles, report kinds and history actions into the viewer's
 * language, and failed staff writes into one message. A code is matched against the known ones
 * before a translation key is chosen for it. The functions take `t` from the caller and keep
 * nothing, so a change of language only needs a new render.
 */
import type { TFunction } from 'i18next'
import { displayNameFor } from '#core/people/display-name.ts'
import { lookUp } from '#lib/look-up.ts'
import { oneOf } from '#lib/readers.ts'
import { isRoomStaffRole } from '#lib/room-rank.ts'
import { withReason } from '../rules/labels.ts'
import { manageApiError } from './api.ts'
import type { AuditEntry } from './records.ts'
import { AUDIT_ACTION_KEYS, ROOM_REPORT_REASONS } from './tables.ts'

// A word that this client doesn't know yet is shown as the service sent it.

type Translate = TFunction<'rooms'>
type Word = string | null | undefined

/**
 * Anchored at both ends: only a text that is a UUID as a whole matches, not a name that contains
 * one.
 */
const UUID = /^[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i

export function reportReasonLabel(t: Translate, reasonId: Word): string {
  const reason = oneOf(ROOM_REPORT_REASONS, reasonId)
  // A missing reason gives an empty text, never null, so callers can print the result directly.
  return reason ? t(`manage.reasons.${reason}`) : (reasonId ?? '')
}

export function roomRoleLabel(t: Translate, role: Word): string {
  return isRoomStaffRole(role) ? t(`manage.roles.${role}`) : (role ?? '')
}

export function reportKindLabel(t: Translate, kind: string): string {
  if (kind === 'message') return t('manage.reports.kindMessage')
  return kind === 'member' || kind === 'user' ? t('manage.reports.kindMember') : kind
}

export function auditActionLabel(t: Translate, action: string): string {
  const key = lookUp(AUDIT_ACTION_KEYS, action)
  return key ? t(`manage.history.a.${key}`) : action
}

/** Null where there is nobody to name. */
export function auditTargetLabel(
  t: Translate,
  { action, targetName, targetUid }: Pick<AuditEntry, 'action' | 'targetName' | 'targetUid'>,
): string | null {
  // Event entries get a fixed text before any name is looked at, so they are never null. For the
  // others, blank name and id give null, and so does a display name that turns out to be a bare
  // UUID, which would tell the reader nothing.
  if (action.startsWith('room.event.')) return t('manage.history.eventTarget')
  if (!targetName.trim() && !targetUid.trim()) return null
  const name = displayNameFor({ name: targetName, userId: targetUid })
  return UUID.test(name) ? null : name
}

export function staffFailureText(error: unknown, t: Translate): string {
  // The code is looked at first: a deed that needs a higher review gets its own text, and the
  // service's message is added only to the general one.
  const { code, message } = manageApiError(error)
  if (code === 'REQUIRES_HIGHER_REVIEW') return t('manage.higherReviewToast')
  return withReason(t('manage.actionFailed'), message)
}
