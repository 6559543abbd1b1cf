import { Building2, Wallet } from 'lucide-react'
import { memo } from 'react'
import { useTranslation } from 'react-i18next'
import { Link } from 'react-router'
import { Avatar } from '#ui/avatar/Avatar.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { Dialled } from '#ui/text/Dialled.tsx'
import { DotJoined } from '#ui/text/DotJoined.tsx'
import { formatToman } from '#ui/text/money.ts'
import { localizeDigits } from '#ui/time/format.ts'
import type { RoomSummary } from '../api/records.ts'
import { LiveBadge } from '../event/LiveBadge.tsx'
import { roomPaths } from '../rules/addresses.ts'
import { roomCategoryLabel } from '../rules/labels.ts'
import { initialOf, roomTint } from '../rules/rooms.ts'

interface RoomProps {
  room: RoomSummary
}

const linkClass = 'flex gap-3 px-4 transition-colors duration-fast hover:bg-page'

/** The row of one's own room, or of one that has sent an invitation. */
export function RoomRow({ room, isInvitation = false }: RoomProps & { isInvitation?: boolean }) {
  const { t } = useTranslation('rooms')
  return (
    <Link
      to={roomPaths.room(room.roomId)}
      className={`${linkClass} items-center py-3 -outline-offset-2`}
    >
      <RoomFace room={room} />
      <div className="min-w-0 flex-1">
        <RoomTitle room={room} />
        {isInvitation ? (
          <p className="text-small font-medium text-honey-deep">{t('home.invitedLine')}</p>
        ) : (
          <MembersLine room={room} />
        )}
      </div>
    </Link>
  )
}

/** A room to discover. Without `memo`, every letter of a search would draw all of them anew. */
export const RoomCard = memo(function RoomCard({ room }: RoomProps) {
  return (
    <Link
      to={roomPaths.room(room.roomId)}
      className={`${linkClass} rounded-card border border-hairline bg-card py-4`}
    >
      <RoomFace room={room} />
      <div className="min-w-0 flex-1 space-y-1.5">
        <RoomTitle room={room} />
        {room.description && (
          <p className="line-clamp-2 text-small text-text-secondary [overflow-wrap:anywhere]">
            <bdi>
              <Dialled text={room.description} />
            </bdi>
          </p>
        )}
        <MembersLine room={room} />
      </div>
    </Link>
  )
})

function RoomFace({ room }: RoomProps) {
  return (
    <Avatar aria-hidden="true" size={44} tone={roomTint(room.roomId)}>
      {initialOf(room.title)}
    </Avatar>
  )
}

function RoomTitle({ room }: RoomProps) {
  return (
    <div className="flex flex-wrap items-center gap-x-1.5 gap-y-1">
      <p className="min-w-0 grow font-semibold leading-tight text-heading [overflow-wrap:anywhere]">
        <bdi>{room.title}</bdi>
      </p>
      <RoomChips room={room} />
    </div>
  )
}

function MembersLine({ room: { memberCount: count, category } }: RoomProps) {
  const { t, i18n } = useTranslation('rooms')
  const members = t('room.members', { count, num: localizeDigits(count, i18n.language) })
  return (
    <p className="text-small text-text-muted">
      <DotJoined parts={[members, roomCategoryLabel(category, t)]} />
    </p>
  )
}

function RoomChips({ room: { liveNow, isMember, visibility, priceToman } }: RoomProps) {
  const { t, i18n } = useTranslation('rooms')
  return (
    <div className="flex flex-wrap gap-1.5 empty:hidden">
      {liveNow && <LiveBadge>{t('home.chipLive')}</LiveBadge>}
      {isMember && !liveNow && <Badge tone="sage">{t('home.chipJoined')}</Badge>}
      {visibility === 'paid' && <Badge icon={<Wallet />}>{t('home.chipPaid')}</Badge>}
      {visibility === 'center' && (
        <Badge tone="info" icon={<Building2 />}>
          {t('home.chipCenter')}
        </Badge>
      )}
      {priceToman !== null && priceToman > 0 && (
        <Badge>{t('paid.perMonth', { amount: formatToman(priceToman, i18n.language) })}</Badge>
      )}
    </div>
  )
}
