import { CalendarClock, Radio } from 'lucide-react'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { RowTile } from '#ui/lists/ListRow.tsx'
import type { RoomEvent } from '../../api/event-records.ts'
import { useRoomText } from '../../manage/RoomManageUiParts.tsx'
import { EVENT_CHIPS, eventStatusChip } from '../../rules/events.ts'
import { bannerAction } from '../room-rules.ts'

const LABELS = {
  live: 'banner.liveNow',
  soon: 'banner.startingSoon',
  upcoming: 'banner.upcoming',
  ended: EVENT_CHIPS.ended.key,
  cancelled: EVENT_CHIPS.cancelled.key,
} as const

interface PinnedEventBannerProps {
  event: RoomEvent
  isMember: boolean
  busy: boolean
  /** The person is at this event, with its stage made small. */
  attending: boolean
  onRemind: () => void
  onView: () => void
  onJoinLive: () => void
}

export function PinnedEventBanner({ event, isMember, busy, ...props }: PinnedEventBannerProps) {
  const { t, stamp } = useRoomText()
  const state = eventStatusChip(event)
  const action = bannerAction(event, isMember)
  const { tone } = EVENT_CHIPS[state]
  const isLive = state === 'live'
  return (
    <div className="mx-3 mb-2 flex flex-wrap items-center gap-x-3 rounded-card border border-hairline bg-card px-3 py-2">
      <RowTile tone={tone === 'neutral' ? 'cream' : tone}>
        {isLive ? <Radio /> : <CalendarClock />}
      </RowTile>
      <div className="flex min-w-0 flex-[1_1_5rem] flex-wrap items-center gap-x-2 gap-y-0.5">
        <p className="qu-cut max-w-full text-small font-bold text-heading">
          <bdi>{event.title}</bdi>
        </p>
        <Badge tone={tone} className="min-h-5">
          {isLive && (
            <span className="size-1.5 rounded-pill bg-current motion-safe:animate-pulse" />
          )}
          {t(LABELS[state])}
        </Badge>
        {!isLive && <p className="grow text-caption text-text-muted">{stamp(event.startAt)}</p>}
      </div>
      {action === 'join' && (
        <AppButton variant="primary" size="sm" onClick={props.onJoinLive}>
          {t(props.attending ? 'banner.returnToEvent' : 'banner.joinEvent')}
        </AppButton>
      )}
      {action === 'view' && (
        <AppButton variant="text" size="sm" className="px-1.5" onClick={props.onView}>
          {t('banner.viewEvent')}
        </AppButton>
      )}
      {action === 'remind' && (
        <AppButton
          variant="text"
          size="sm"
          className="px-1.5"
          disabled={busy}
          onClick={props.onRemind}
        >
          {t('banner.remindMe')}
        </AppButton>
      )}
    </div>
  )
}
