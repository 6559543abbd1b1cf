import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { useChatUiStore } from '#core/conversation/chat-ui-store.ts'
import { useChatV2Connected } from '#realtime/sockets/page-sockets.ts'
import { formatDayMonth } from '#ui/time/format.ts'
import { useHasBeen } from '#ui/use-has-been.ts'
import { KeptWords } from '../../composer/KeptWords.tsx'
import { MessageComposer, type WrittenMessage } from '../../composer/MessageComposer.tsx'
import type { MentionMember } from '../../message/text/mentions.ts'
import type { ChatWindowProps } from '../chat-window-props.ts'
import type { ConversationFacts } from '../conversation-facts.ts'
import { type ComposerBar, mayComment } from './composer-bar.ts'

const ASSISTANT_VOICE_MAX_MS = 300_000

interface ComposerAreaProps extends ChatWindowProps {
  facts: ConversationFacts
  /** Why nobody can write here, if so. */
  bar: ComposerBar | null
  consent: ReactNode
  /** Whom one can call by name, where that is possible. */
  mentionMembers: readonly MentionMember[] | undefined
  onSend: (message: WrittenMessage) => void
  onUnblock: () => void
}

/** Where somebody writes, or reads why they cannot. What they have written stays meanwhile. */
export function ComposerArea(props: ComposerAreaProps) {
  const { bar, consent } = props
  const isSelecting = useChatUiStore((state) => state.selectionMode)
  const isOpen = bar === null && !isSelecting
  const wasOpen = useHasBeen(isOpen)
  return (
    <>
      {!isSelecting && bar !== null && (bar === 'consent' ? consent : <Bar {...props} bar={bar} />)}
      {wasOpen && <Composer {...props} hidden={!isOpen} />}
    </>
  )
}

function Composer(props: ComposerAreaProps & { hidden: boolean }) {
  const { conversation, facts, senderRoles, roomModeration, embedded = false } = props
  const { allowAttachments, autoFocusInput = !embedded } = props
  const { isAssistant, isPractitionerAssistant } = facts
  const isRoomLike = Boolean(senderRoles || roomModeration)
  const isConnected = useChatV2Connected()
  return (
    <MessageComposer
      conversationId={conversation.conversationId}
      // In a room nobody hears of typing, whatever its chat calls itself.
      conversationType={isRoomLike ? 'room' : conversation.type}
      onSend={props.onSend}
      mentionMembers={isRoomLike ? props.mentionMembers : undefined}
      autoFocusInput={autoFocusInput}
      reconnecting={!isConnected}
      allowAttachments={allowAttachments}
      allowVoice={!isPractitionerAssistant}
      botAttachmentMode={isAssistant}
      voiceMaxMs={props.voiceMaxMs ?? (isAssistant ? ASSISTANT_VOICE_MAX_MS : undefined)}
      hidden={props.hidden}
    />
  )
}

interface BarProps extends ComposerAreaProps {
  bar: Exclude<ComposerBar, 'consent'>
}

function Bar({ bar, conversation, facts, pausedText, onUnblock }: BarProps) {
  const { t, i18n } = useTranslation('chat')
  return (
    <div
      role="status"
      className="flex min-h-[3.75rem] flex-none flex-wrap items-center justify-center gap-x-3 border-t border-hairline bg-card px-gutter pb-[calc(var(--qu-safe-bottom)+0.5rem)] pt-2 text-center text-small text-text-secondary"
    >
      {bar === 'left' &&
        t('window.leftReadOnly', {
          date: formatDayMonth(conversation.left?.leftAt ?? '', i18n.language),
        })}
      {bar === 'careOver' && t('window.careClosedBar')}
      {bar === 'paused' && pausedText}
      {bar === 'commentsOff' && t('window.commentsOff')}
      {bar === 'adminOnly' && t('window.adminOnly')}
      {bar === 'blocked' && (
        <>
          {t('composer.blockedBar', { name: facts.peerName })}
          <button
            type="button"
            onClick={onUnblock}
            className="min-h-tap px-2 font-semibold text-teal"
          >
            {t('composer.unblock')}
          </button>
        </>
      )}
      <KeptWords
        conversationId={conversation.conversationId}
        hidden={mayComment(bar) ? undefined : 'comments'}
      />
    </div>
  )
}
