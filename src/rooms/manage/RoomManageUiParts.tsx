/*
 * Formats the texts of rooms and draws the small pieces that name a member. `MemberLine` puts a
 * tinted initial beside `MemberName`, which adds a badge where the role has one. Numbers and
 * moments follow `i18n.language`, so they change together with the translated words.
 */
import { useTranslation } from 'react-i18next'
import { lookUp } from '#lib/look-up.ts'
import { NameFace } from '#ui/avatar/NameFace.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { formatDayMonth, formatTime, localizeDigits } from '#ui/time/format.ts'
import type { Instant } from '#ui/time/formatter.ts'
import { initialOf, type RoomTint } from '../rules/rooms.ts'
import '../texts.ts'

/** The texts of rooms, with numbers and moments in the same language. */
export function useRoomText() {
  const { t, i18n } = useTranslation('rooms')
  const day = (instant: Instant) => formatDayMonth(instant, i18n.language)
  return {
    t,
    day,
    digits: (count: number) => localizeDigits(count, i18n.language),
    // An empty day or time is dropped before joining, so the dot appears only between two parts
    // that are both there.
    stamp: (instant: Instant) =>
      [day(instant), formatTime(instant, i18n.language)].filter(Boolean).join(' · '),
  }
}

/**
 * A role without an entry here gets no badge, and the name stands alone. `as const` keeps the keys
 * as literal types, which `t` and `tone` can check.
 */
const BADGES = {
  host: { key: 'details.roleHost', tone: 'info' },
  cohost: { key: 'details.roleCohost', tone: 'info' },
  moderator: { key: 'details.roleModerator', tone: 'sage' },
} as const

function MemberRoleBadge({ role }: { role: string | null }) {
  const { t } = useTranslation('rooms')
  const badge = lookUp(BADGES, role)
  return badge && <Badge tone={badge.tone}>{t(badge.key)}</Badge>
}

interface InitialAvatarProps {
  name: string
  tint: RoomTint
  large?: boolean
}

export function InitialAvatar({ name, tint, large = false }: InitialAvatarProps) {
  return <NameFace name={initialOf(name)} tone={tint} size={large ? 44 : 40} />
}

interface MemberNameProps {
  name: string
  role: string | null
}

/**
 * `bdi` isolates the name's writing direction, so a right-to-left name can't reorder the badge
 * next to it. `min-w-0` lets a long name shrink and be cut off inside a flex row.
 */
export function MemberName({ name, role }: MemberNameProps) {
  return (
    <span className="flex min-w-0 flex-wrap items-center gap-x-2">
      <bdi className="truncate">{name}</bdi>
      <MemberRoleBadge role={role} />
    </span>
  )
}

export function MemberLine({ name, role, tint }: MemberNameProps & { tint: RoomTint }) {
  return (
    <span className="flex items-center gap-3 font-semibold text-heading">
      <InitialAvatar name={name} tint={tint} large />
      <MemberName name={name} role={role} />
    </span>
  )
}

/**
 * The `status` role makes this a polite live region, so that screen readers can announce an empty
 * result.
 */
export function EmptyText({ children }: { children: string }) {
  return (
    <p role="status" className="px-4 py-8 text-center text-text-muted [overflow-wrap:anywhere]">
      {children}
    </p>
  )
}
