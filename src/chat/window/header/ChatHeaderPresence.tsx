import type { TFunction } from 'i18next'
import { useTranslation } from 'react-i18next'
import { useAuthStore } from '#core/session/page-session.ts'
import { useChatActivity } from '#realtime/live/use-chat-activity.ts'
import { usePresence } from '#realtime/presence/use-presence.ts'
import { dayBucket, formatDayMonth, formatTime, formatWeekday } from '#ui/time/format.ts'

interface ChatHeaderPresenceProps {
  conversationId: string
  peerUserId: string
}

/** What the other person is doing, or when they were last here. */
export function ChatHeaderPresence({ conversationId, peerUserId }: ChatHeaderPresenceProps) {
  const { t, i18n } = useTranslation('chat')
  const userId = useAuthStore((state) => state.userId)
  const activity = useChatActivity(conversationId, userId).find(
    (actor) => actor.userId === peerUserId,
  )
  const { online, lastSeenAt } = usePresence(peerUserId)
  const doing = activity && DOING[activity.kind]
  return (
    <span aria-live="polite">
      {doing ? (
        <span className="text-teal">{t(doing)}</span>
      ) : online ? (
        <>
          <span
            aria-hidden="true"
            className="me-1.5 inline-block size-2 rounded-pill bg-success align-baseline"
          />
          {t('presence.online')}
        </>
      ) : (
        lastSeenAt && lastSeenText(lastSeenAt, t, i18n.language)
      )}
    </span>
  )
}

const DOING: Partial<Record<string, 'presence.typing' | 'presence.recording'>> = {
  typing: 'presence.typing',
  voice: 'presence.recording',
}

function lastSeenText(instant: string, t: TFunction<'chat'>, language: string): string {
  switch (dayBucket(instant)) {
    case 'today':
      return t('presence.lastSeenToday', { time: formatTime(instant, language) })
    case 'yesterday':
      return t('presence.lastSeenYesterday', { time: formatTime(instant, language) })
    case 'weekday':
      return t('presence.lastSeenDay', { day: formatWeekday(instant, language) })
    default:
      return t('presence.lastSeenDate', { date: formatDayMonth(instant, language) })
  }
}
