import { Phone, Settings, Video } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import type { CallKind } from '#core/live/call-slot.ts'
import type { Conversation } from '#core/records/conversation.ts'
import { PersonAvatar } from '#ui/avatar/PersonAvatar.tsx'
import { BrandRoundMark } from '#ui/brand/BrandRoundMark.tsx'
import { BackButton } from '#ui/controls/BackButton.tsx'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { formatDayMonth, formatTime } from '#ui/time/format.ts'
import { useAssetUrl } from '#uploads/stored/use-attachment-url.ts'
import type { ConversationFacts } from '../conversation-facts.ts'
import { ChatHeaderPresence } from './ChatHeaderPresence.tsx'
import { MembersLine } from './MembersLine.tsx'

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
export function ChatHeader(props: ChatHeaderProps) {
  const { conversation, facts, title, onOpenDetails } = props
  const { t } = useTranslation('chat')
  const navigate = useNavigate()
  const picture = useAssetUrl(facts.isAssistant ? null : faceOf(conversation, facts))
  return (
    <header className="flex flex-none items-center gap-1 border-b border-hairline px-2 pb-2 pt-[calc(var(--qu-safe-top)+0.5rem)] wide:px-4">
      <BackButton
        aria-label={t('window.backToChats')}
        onClick={() => void navigate('/')}
        className="wide:hidden"
      />
      <button
        type="button"
        title={t(facts.isGroupLike ? 'window.groupDetails' : 'window.conversationDetails')}
        onClick={onOpenDetails}
        className="flex min-h-tap min-w-0 flex-1 items-center gap-2.5 rounded-field pe-2 text-start"
      >
        {facts.isAssistant ? (
          <BrandRoundMark className="flex-none text-[2.5rem]" />
        ) : (
          <PersonAvatar name={title} src={picture} />
        )}
        <span className="min-w-0 flex-1 leading-tight">
          <bdi className="block truncate font-bold text-heading ltr:text-left rtl:text-right">
            {title}
          </bdi>
          <span className="block truncate text-caption text-text-secondary">
            <Subtitle {...props} />
          </span>
        </span>
      </button>
      <HeaderActions {...props} />
    </header>
  )
}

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
