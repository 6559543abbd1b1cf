import type { TFunction } from 'i18next'
import { Phone, Settings, Video } from 'lucide-react'
import { Fragment, memo } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import type { CallKind } from '#core/live/call-slot.ts'
import type { Conversation } from '#core/records/conversation.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { useChatActivity } from '#realtime/chat/use-chat-activity.ts'
import { usePresence } from '#realtime/presence/use-presence.ts'
import { PersonAvatar } from '#ui/avatar/PersonAvatar.tsx'
import { BrandRoundMark } from '#ui/brand/BrandRoundMark.tsx'
import { BackButton } from '#ui/controls/BackButton.tsx'
import { IconButton } from '#ui/controls/IconButton.tsx'
import {
  dayBucket,
  formatDayMonth,
  formatTime,
  formatWeekday,
  localizeDigits,
} from '#ui/time/format.ts'
import { useToday } from '#ui/time/use-today.ts'
import { useAssetUrl } from '#uploads/stored/use-attachment-url.ts'
import { type ConversationFacts, firstNamesOfOthers } from '../conversation-facts.ts'

interface ChatHeaderProps {
  conversation: Conversation
  facts: ConversationFacts
  title: string
  userId: string | null
  blockedByMe: boolean
  /** Absent where calls cannot be placed. */
  onStartCall: ((kind: CallKind) => void) | undefined
  onOpenDetails: () => void
}

/** Who one is talking with, and the ways to reach them otherwise. */
export const ChatHeader = memo(function ChatHeader(props: ChatHeaderProps) {
  const { conversation, facts, title, onOpenDetails } = props
  const { t } = useTranslation('chat')
  const navigate = useNavigate()
  const picture = useAssetUrl(facts.isAssistant ? null : faceOf(conversation, facts))
  return (
    <header className="flex flex-none flex-wrap items-center gap-x-1 border-b border-hairline px-2 pb-2 pt-[calc(var(--qu-safe-top)+0.5rem)] wide:px-4">
      <BackButton
        aria-label={t('window.backToChats')}
        onClick={() => void navigate('/')}
        className="wide:hidden"
      />
      <button
        type="button"
        title={t(facts.isGroupLike ? 'window.groupDetails' : 'window.conversationDetails')}
        onClick={onOpenDetails}
        className="flex min-h-tap min-w-0 flex-[1_1_7rem] items-center gap-2.5 rounded-field pe-2 text-start"
      >
        {facts.isAssistant ? (
          <BrandRoundMark className="flex-none text-[40px]" />
        ) : (
          <PersonAvatar name={title} src={picture} />
        )}
        <span className="min-w-0 flex-1 leading-tight">
          <span className="qu-cut font-bold text-heading">
            <bdi>{title}</bdi>
          </span>
          <span className="block truncate text-caption text-text-secondary">
            <Subtitle {...props} />
          </span>
        </span>
      </button>
      {/* Below the name where the letters are large: their keys would leave it no room. */}
      <div className="ms-auto flex flex-none gap-1">
        <HeaderActions {...props} />
      </div>
    </header>
  )
})

function faceOf({ avatarUrl, type }: Conversation, { peer }: ConversationFacts) {
  return avatarUrl ?? (type === 'direct' ? peer?.avatarUrl : null)
}

function Subtitle({ conversation, facts, userId, blockedByMe }: ChatHeaderProps) {
  const { t, i18n } = useTranslation('chat')
  const { conversationId, careGroup } = conversation
  if (facts.isAssistant) return t('window.aiSubtitle')
  if (facts.isCareGroup && careGroup) {
    return t('window.careSubtitle', {
      date: formatDayMonth(careGroup.startsAt, i18n.language),
      from: formatTime(careGroup.startsAt, i18n.language),
      to: formatTime(careGroup.endsAt, i18n.language),
    })
  }
  if (!facts.isDirect) return <MembersLine conversation={conversation} userId={userId} />
  if (blockedByMe || !facts.peer) return null
  return <ChatHeaderPresence conversationId={conversationId} peerUserId={facts.peer.userId} />
}

function HeaderActions(props: ChatHeaderProps) {
  const { conversation, facts, blockedByMe, onStartCall, onOpenDetails } = props
  const { t } = useTranslation('chat')
  const { type } = conversation
  const canCall = type !== 'channel' && !facts.isCareGroup && !facts.isAssistant
  const isGroup = type === 'group'
  return (
    <>
      {canCall && onStartCall && (
        <>
          <IconButton
            aria-label={t(isGroup ? 'window.startGroupVoiceCall' : 'window.voiceCall')}
            title={t('window.voiceCall')}
            disabled={blockedByMe}
            onClick={() => onStartCall('audio')}
          >
            <Phone aria-hidden="true" size={22} />
          </IconButton>
          <IconButton
            aria-label={t(isGroup ? 'window.startGroupVideoCall' : 'window.videoCall')}
            title={t('window.videoCall')}
            disabled={blockedByMe}
            onClick={() => onStartCall('video')}
          >
            <Video aria-hidden="true" size={22} />
          </IconButton>
        </>
      )}
      {facts.isGroupLike && (
        <IconButton aria-label={t('window.settings')} onClick={onOpenDetails}>
          <Settings aria-hidden="true" size={22} />
        </IconButton>
      )}
    </>
  )
}

interface ChatHeaderPresenceProps {
  conversationId: string
  peerUserId: string
}

/** What the other person is doing, or when they were last here. */
function ChatHeaderPresence({ conversationId, peerUserId }: ChatHeaderPresenceProps) {
  const { t, i18n } = useTranslation('chat')
  const userId = useAuthStore((state) => state.userId)
  const activity = useChatActivity(conversationId, userId).find(
    (actor) => actor.userId === peerUserId,
  )
  const { online, lastSeenAt } = usePresence(peerUserId)
  // Midnight makes "today" yesterday, though nobody comes or goes.
  useToday()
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

interface MembersLineProps {
  conversation: Conversation
  userId: string | null
}

/** How many belong to a conversation, and a few of their names. */
function MembersLine({ conversation, userId }: MembersLineProps) {
  const { t, i18n } = useTranslation('chat')
  const { t: common } = useTranslation()
  const { participants, type } = conversation
  const count = participants.length
  const members = t('window.members', { count, num: localizeDigits(count, i18n.language) })
  if (type === 'room') return members

  const noName = common('states.unknownPerson')
  const { names, hasMore } = firstNamesOfOthers(conversation, userId, noName)
  const isMember = participants.some((person) => person.userId === userId)
  const shown = isMember ? [t('message.you'), ...names] : names
  if (shown.length === 0) return members
  return (
    <>
      {members} ·{' '}
      {shown.map((name, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: several people may have the same first name.
        <Fragment key={index}>
          {index > 0 && t('window.nameSeparator')}
          <bdi>{name}</bdi>
        </Fragment>
      ))}
      {hasMore && '…'}
    </>
  )
}
