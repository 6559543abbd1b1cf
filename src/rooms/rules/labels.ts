import type { TFunction } from 'i18next'
import { roomsErrorOf } from '#core/records/room.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { oneOf } from '#lib/readers.ts'
import type { RoomPin } from '../api/records.ts'
import { roomDenialKey } from './denials.ts'
import { roomCategoryKey } from './rooms.ts'

type Translate = TFunction<'rooms'>

const CATEGORIES = ['sleep', 'daily-independence', 'parent-support', 'support', 'family'] as const
const ATTACHMENTS = ['image', 'video', 'voice', 'audio', 'file'] as const

/** A category that has no text yet is spelled out from its id. */
export function roomCategoryLabel(category: string | null | undefined, t: Translate): string {
  const key = roomCategoryKey(category)
  const known = oneOf(CATEGORIES, key)
  if (known) return t(`categories.${known}`)
  const words = key
    .slice(key.lastIndexOf('.') + 1)
    .replace(/[-_\s]+/g, ' ')
    .trim()
  return words.charAt(0).toUpperCase() + words.slice(1)
}

export function pinPreviewText(pin: Pick<RoomPin, 'kind' | 'preview'>, t: Translate): string {
  if (pin.kind === 'deleted') return t('pinnedBar.deletedMessage')
  const attachment = oneOf(ATTACHMENTS, pin.kind)
  return pin.preview || t(attachment ? `pinnedBar.kind.${attachment}` : 'pinnedBar.pinnedMessage')
}

/** Our words for a refusal, else the service's. */
function reasonOf(error: unknown, t: Translate): string | undefined {
  const { code, message } = roomsErrorOf(error)
  const key = roomDenialKey(code)
  return key ? t(key) : message
}

export const roomFailureText = (
  error: unknown,
  t: Translate,
  fallback: string = t('errors.generic'),
) => reasonOf(error, t) ?? fallback

/** What did not work, and why, as far as that is known. */
export const withReason = (text: string, reason: string | undefined) =>
  reason ? `${text}: ${isolated(reason)}` : text

/** The `failed` of a write: `text`, and why, as far as that is known. */
export const roomFailure = (t: Translate, text: string) => (error: unknown) =>
  withReason(text, reasonOf(error, t))
