import { useTranslation } from 'react-i18next'
import { displayNameFor } from '#core/people/display-name.ts'
import { lookUp } from '#lib/look-up.ts'
import { Avatar } from '#ui/avatar/Avatar.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { LIVE_ROLE_LABELS } from '../../rules/live-theme.ts'
import { initialOf, roomTint } from '../../rules/rooms.ts'

interface Somebody {
  userId: string
  displayName: string
}

export const nameOf = ({ userId, displayName }: Somebody) =>
  displayNameFor({ name: displayName, userId })

/** Whoever is on the stage speaks, whatever else their role is called. */
export const stageRoleKey = (role: string) =>
  lookUp(LIVE_ROLE_LABELS, role) ?? LIVE_ROLE_LABELS.speaker

export function LiveFace(props: { person: Somebody; size: number; className?: string }) {
  const { person, size, className } = props
  return (
    <Avatar aria-hidden="true" size={size} tone={roomTint(person.userId)} className={className}>
      {initialOf(nameOf(person))}
    </Avatar>
  )
}

export function RolePill({ labelKey }: { labelKey: ReturnType<typeof stageRoleKey> }) {
  const { t } = useTranslation('rooms')
  return <Badge className="min-h-5 font-medium text-live-text">{t(labelKey)}</Badge>
}
