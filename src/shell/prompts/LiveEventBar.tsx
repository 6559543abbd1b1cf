import { useQuery } from '@tanstack/react-query'
import { Radio } from 'lucide-react'
import { useEffect } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { addTexts } from '#core/language/language.ts'
import { type LiveEventRef, useLiveEventStore } from '#core/live/live-event-store.ts'
import en from '#i18n/rooms/live-bar.en.ts'
import fa from '#i18n/rooms/live-bar.fa.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { joinPathId } from '#lib/path-segment.ts'
import type { RoomEventState } from '../layout/shell-slots.ts'
import { StatusBar } from './StatusBar.tsx'

addTexts('rooms', { en, fa })

const POLL_MS = 20_000

interface LiveEventBarProps {
  readRoomEvents: (roomId: string) => Promise<readonly RoomEventState[]>
  /** It is the first thing on the page, under the phone's own status bar. */
  atTop?: boolean
}

/** Leads back to the live event that somebody has left for another page. */
export function LiveEventBar(props: LiveEventBarProps) {
  const live = useLiveEventStore((store) => store.live)
  return live && <OpenEvent {...live} {...props} />
}

function OpenEvent(props: LiveEventRef & LiveEventBarProps) {
  const { roomId, eventId, title, readRoomEvents } = props
  const { t } = useTranslation('rooms')
  const navigate = useNavigate()
  const exitLiveEvent = useLiveEventStore((store) => store.exitLiveEvent)
  const { data: events } = useQuery({
    queryKey: ['rooms-v2', 'live-bar', roomId, eventId],
    queryFn: () => readRoomEvents(roomId),
    refetchInterval: POLL_MS,
    staleTime: 0,
    // An old "ended" would close an event that somebody has just gone back into.
    gcTime: 0,
  })
  const hasEnded =
    events !== undefined &&
    !events.some((event) => event.eventId === eventId && event.status === 'live')
  useEffect(() => {
    if (hasEnded) exitLiveEvent(eventId)
  }, [hasEnded, exitLiveEvent, eventId])

  if (hasEnded) return null
  return (
    <div
      data-bar=""
      className={`peer flex-none bg-own ${props.atTop ? 'pt-safe-top peer-data-[bar]:pt-0' : ''}`}
    >
      <StatusBar
        onClick={() => void navigate(joinPathId(`${joinPathId('/rooms', roomId)}/live`, eventId))}
        action={t('liveBar.return')}
      >
        <Radio aria-hidden="true" size={18} className="flex-none" />
        <span dir="auto" className="truncate">
          {t('liveBar.inEvent', { title: isolated(title) })}
        </span>
      </StatusBar>
    </div>
  )
}
