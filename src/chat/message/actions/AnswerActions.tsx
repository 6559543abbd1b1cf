import { Copy, ThumbsDown, ThumbsUp } from 'lucide-react'
import { memo, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import type { Conversation } from '#core/records/conversation.ts'
import type { ChatMessage } from '#core/records/message.ts'
import { MessageActions } from '#realtime/messages/page-messages.ts'
import {
  RATING_DOWN_CODE,
  RATING_UP_CODE,
  summariseReactions,
} from '#realtime/messages/reactions.ts'
import { toast } from '#ui/toast.ts'
import { senderIdOf } from '../bubble-facts.ts'
import { textDirectionOf } from '../text/text-direction.ts'
import { copyMessageText } from './copy-message-text.ts'
import { createTapGuard } from './tap-guard.ts'

interface AnswerActionsProps {
  message: ChatMessage
  /** As the bubble shows it. */
  text: string
  copy: boolean
  /** Shows the copy button without a pointer. */
  copyShown: boolean
  isOwn: boolean
  rating: boolean
  conversationId: string
  conversationType: Conversation['type']
  currentUserId: string | null | undefined
}

const UNTIL_POINTED_AT =
  'small:opacity-0 small:focus-visible:opacity-100 small:group-focus-within/message:opacity-100 small:group-[:hover]/message:opacity-100'

/** The buttons below an answer of the assistant, and below what was said to it. */
export const AnswerActions = memo(function AnswerActions({
  message,
  text,
  copy,
  copyShown,
  isOwn,
  rating,
  conversationId,
  conversationType,
  currentUserId,
}: AnswerActionsProps) {
  const { t } = useTranslation()
  const isForReadersOnly = !rating && !copyShown && (isOwn || !copy)
  return (
    <div
      dir={isOwn ? undefined : textDirectionOf(text || message.text)}
      className={`flex w-full items-center gap-1 text-text-muted ${
        isForReadersOnly ? 'sr-only focus-within:not-sr-only small:not-sr-only' : ''
      }`}
    >
      {copy && (
        <button
          type="button"
          aria-label={t('actions.copy')}
          onClick={() => void copyMessageText(text, senderIdOf(message))}
          className={`grid size-tap place-items-center rounded-pill transition-opacity duration-fast hover:text-text small:size-9 ${copyShown ? '' : UNTIL_POINTED_AT}`}
        >
          <Copy aria-hidden="true" size={18} />
        </button>
      )}
      {rating && <AnswerRating {...{ message, conversationId, conversationType, currentUserId }} />}
    </div>
  )
})

const RATINGS = [
  { code: RATING_UP_CODE, name: 'up', Icon: ThumbsUp },
  { code: RATING_DOWN_CODE, name: 'down', Icon: ThumbsDown },
] as const

interface AnswerRatingProps {
  message: ChatMessage
  conversationId: string
  conversationType: Conversation['type']
  currentUserId: string | null | undefined
}

const AnswerRating = memo(function AnswerRating({
  message,
  conversationId,
  conversationType: chatType,
  currentUserId,
}: AnswerRatingProps) {
  const { t } = useTranslation('chat')
  const guard = useRef(createTapGuard())
  const { _id: messageId, reactions } = message
  const given = summariseReactions(reactions, currentUserId ?? null)

  const rate = async (reaction: number) => {
    const release = guard.current(Date.now(), reactions)
    if (!release) return
    try {
      await MessageActions.toggleReaction({ conversationId, messageId, reaction, chatType })
    } catch {
      release()
      toast.error(t('actions.reactUnavailable'))
    }
  }
  return (
    <fieldset className="flex min-w-0 gap-1">
      <legend className="sr-only">{t('rating.group')}</legend>
      {RATINGS.map(({ code, name, Icon }) => {
        const isGiven = given.some((each) => each.reaction === code && each.hasCurrentUser)
        return (
          <button
            key={code}
            type="button"
            aria-label={t(`rating.${name}`)}
            aria-pressed={isGiven}
            onClick={() => void rate(code)}
            className="grid size-tap place-items-center rounded-pill hover:text-text aria-pressed:text-teal small:size-9"
          >
            <Icon aria-hidden="true" size={18} fill={isGiven ? 'currentColor' : 'none'} />
          </button>
        )
      })}
    </fieldset>
  )
})
