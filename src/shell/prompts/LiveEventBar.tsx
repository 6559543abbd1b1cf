import { useQuery } from '@tanstack/react-query'
import { Radio } from 'lucide-react'
import { useEffect } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { addTexts } from '#core/language/language.ts'
import { type LiveEventRef, useLiveEventStore } from '#core/live/live-event-store.ts'
import en from '#i18n/rooms/live-bar.en.ts'
import fa from '#i18n/rooms/live-bar.fa.ts'
import type { RoomEventState } from '../layout/shell-slots.ts'
import { StatusBar } from './StatusBar.tsx'

addTexts('rooms', { en, fa })

const POLL_MS = 20_000

interface LiveEventBarProps {
  readRoomEvents: (roomId: string) => Promise<readonly RoomEventState[]>
}

/** Leads back to the live event that somebody has left for another page. */
export function LiveEventBar({ readRoomEvents }: LiveEventBarProps) {
  const live = useLiveEventStore((store) => store.live)
  return live && <OpenEvent {...live} readRoomEvents={readRoomEvents} />
}

function OpenEvent({ roomId, eventId, title, readRoomEvents }: LiveEventRef & LiveEventBarProps) {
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
    <StatusBar
      onClick={() => void navigate(`/rooms/${roomId}/live/${eventId}`)}
      action={t('liveBar.return')}
    >
      <Radio aria-hidden="true" size={18} className="flex-none" />
      <span dir="auto" className="truncate">
        {t('liveBar.inEvent', { title })}
      </span>
    </StatusBar>
  )
}
