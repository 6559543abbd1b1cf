import { useQuery } from '@tanstack/react-query'
import {
  Bell,
  BellOff,
  Building2,
  CalendarClock,
  Images,
  LogOut,
  ScrollText,
  Search,
  Share2,
  ShieldCheck,
  Users,
  Wallet,
} from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { Navigate, useNavigate, useParams } from 'react-router'
import { NameFace } from '#ui/avatar/NameFace.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { AfterPaint } from '#ui/screen/AfterPaint.tsx'
import { lazyPart } from '#ui/screen/lazy-part.ts'
import { ScreenHeader } from '#ui/screen/ScreenHeader.tsx'
import { DotJoined } from '#ui/text/DotJoined.tsx'
import { WrittenText } from '#ui/text/WrittenText.tsx'
import { ROOMS_QUERY_KEYS } from '../api/keys.ts'
import type { RoomPreview } from '../api/records.ts'
import { isRefusal } from '../api/requests.ts'
import { roomsApi } from '../api/rooms-api.ts'
import { Loaded } from '../manage/Loaded.tsx'
import { useRoomText } from '../manage/RoomManageUiParts.tsx'
import { roomPaths } from '../rules/addresses.ts'
import { roomCategoryLabel } from '../rules/labels.ts'
import { initialOf, roomTint } from '../rules/rooms.ts'
import type { DetailsSheet } from './DetailsSheets.tsx'

const DetailsSheets = lazyPart(
  () => import('./DetailsSheets.tsx').then((m) => m.DetailsSheets),
  ({ sheet, onClose }) => ({ isOpen: sheet !== null, close: onClose }),
)

const LEVELS = {
  all: 'details.stateAll',
  mentions: 'details.stateMentions',
  muted: 'details.stateMuted',
} as const

/** What a room is, who is in it, and what its member has chosen there. */
export function RoomDetailsPage() {
  const { roomId = '' } = useParams()
  const { t } = useTranslation('rooms')
  const navigate = useNavigate()
  const read = useQuery({
    queryKey: ROOMS_QUERY_KEYS.preview(roomId),
    queryFn: () => roomsApi.preview(roomId),
    // Staff come back here from the console, where they have changed who is a member.
    refetchOnMount: 'always',
  })
  // The room's own page says why.
  if (!read.data && isRefusal(read.error)) return <Navigate to={roomPaths.room(roomId)} replace />
  return (
    <main className="mx-auto w-full max-w-[40rem]">
      <ScreenHeader
        title={t('details.title')}
        backLabel={t('eventDetails.backAria')}
        onBack={() => void navigate(roomPaths.room(roomId))}
      />
      <div className="flex flex-col gap-4 px-gutter pb-10 pt-2">
        <Loaded read={read} variant="card" lines={1}>
          {(room) => <Details key={roomId} roomId={roomId} room={room} />}
        </Loaded>
      </div>
    </main>
  )
}

interface RoomProps {
  roomId: string
  room: RoomPreview
}

function Details({ roomId, room }: RoomProps) {
  const { t, digits } = useRoomText()
  const navigate = useNavigate()
  const [sheet, setSheet] = useState<DetailsSheet | null>(null)
  const { data: events = [] } = useQuery({
    queryKey: ROOMS_QUERY_KEYS.events(roomId),
    queryFn: () => roomsApi.events(roomId),
    enabled: room.isMember,
  })
  const upcoming = events.filter(({ status }) => status === 'scheduled' || status === 'live')
  const [next] = upcoming
  const { myRole, notifyLevel } = room
  return (
    <>
      <RoomCard roomId={roomId} room={room} />
      <div className="grid grid-cols-3 gap-2">
        <QuickAction
          icon={<Share2 />}
          label={t('details.actionShare')}
          onClick={() => setSheet('share')}
        />
        <QuickAction
          icon={<Search />}
          label={t('details.actionSearch')}
          onClick={() => void navigate(roomPaths.room(roomId), { state: { search: true } })}
        />
        <QuickAction
          icon={notifyLevel === 'muted' ? <BellOff /> : <Bell />}
          label={t('details.actionNotifications')}
          state={t(LEVELS[notifyLevel])}
          onClick={() => setSheet('notifications')}
        />
      </div>
      <ListGroup variant="list">
        <ListRow
          icon={<Users />}
          title={t('details.membersCard')}
          trailing={digits(room.memberCount)}
          onClick={() => setSheet('members')}
        />
        {(myRole === 'host' || myRole === 'cohost' || myRole === 'moderator') && (
          <ListRow
            wrap
            icon={<ShieldCheck />}
            title={t('details.manageRow')}
            caption={t(myRole === 'moderator' ? 'details.manageSubMod' : 'details.manageSubStaff')}
            onClick={() => void navigate(roomPaths.manage(roomId))}
          />
        )}
      </ListGroup>
      <ListGroup variant="list" caption={t('details.sharedCard')}>
        <ListRow
          wrap
          icon={<Images />}
          tileTone="cream"
          title={t('details.sharedEmptyTitle')}
          caption={t('details.sharedEmptySub')}
        />
      </ListGroup>
      <ListGroup variant="list">
        <ListRow
          wrap
          icon={<ScrollText />}
          title={t('details.rulesRow')}
          caption={t('details.rulesSub')}
          onClick={() => setSheet('rules')}
        />
        <ListRow
          wrap
          icon={<CalendarClock />}
          title={t('details.eventsRow')}
          caption={
            next && (
              <DotJoined parts={[digits(upcoming.length), <bdi key="title">{next.title}</bdi>]} />
            )
          }
          onClick={() => void navigate(roomPaths.room(roomId))}
        />
      </ListGroup>
      <ListGroup>
        <ListRow
          tone="danger"
          chevron={false}
          icon={<LogOut className="rtl:-scale-x-100" />}
          title={t('details.leaveRow')}
          onClick={() => setSheet('leave')}
        />
      </ListGroup>
      <AfterPaint>
        <DetailsSheets roomId={roomId} room={room} sheet={sheet} onClose={() => setSheet(null)} />
      </AfterPaint>
    </>
  )
}

function RoomCard({ roomId, room }: RoomProps) {
  const { t, digits } = useRoomText()
  const mark = { role: 'img', size: 20, className: 'me-1.5 inline text-text-muted' }
  const tags = [roomCategoryLabel(room.category, t), room.language.toUpperCase()].filter(Boolean)
  return (
    <div className="flex flex-col items-center gap-2 pb-2 text-center [overflow-wrap:anywhere]">
      <NameFace
        name={initialOf(room.title)}
        tone={roomTint(roomId)}
        size={84}
        className="rounded-sheet"
      />
      <h2 className="text-display font-bold text-heading">
        {room.visibility === 'paid' && <Wallet {...mark} aria-label={t('home.chipPaid')} />}
        {room.visibility === 'center' && <Building2 {...mark} aria-label={t('home.chipCenter')} />}
        <bdi>{room.title}</bdi>
      </h2>
      <p className="flex items-center gap-2 text-small text-text-muted">
        {t('room.members', { count: room.memberCount, num: digits(room.memberCount) })}
        {room.notifyLevel === 'muted' && <Badge icon={<BellOff />}>{t('details.chipMuted')}</Badge>}
      </p>
      {room.description && (
        <WrittenText className="text-text-secondary">{room.description}</WrittenText>
      )}
      <p className="flex gap-2">
        {tags.map((tag) => (
          <Badge key={tag}>{tag}</Badge>
        ))}
      </p>
    </div>
  )
}

interface QuickActionProps {
  icon: ReactNode
  label: string
  state?: string
  onClick: () => void
}

function QuickAction({ icon, label, state, onClick }: QuickActionProps) {
  return (
    <button
      type="button"
      onClick={onClick}
      className="flex flex-col items-center gap-0.5 rounded-card border border-hairline bg-card px-1 py-3 text-[length:min(var(--qu-type-small),max(14px,4vw))] font-medium transition-colors duration-fast hover:bg-cream-warm"
    >
      <span aria-hidden="true" className="mb-1 text-teal [&_svg]:size-[1.375rem]">
        {icon}
      </span>
      <span>{label}</span>
      {state && <span className="text-micro font-normal text-text-muted">{state}</span>}
    </button>
  )
}
