import { Copy } from 'lucide-react'
import { memo } from 'react'
import { useTranslation } from 'react-i18next'
import type { Conversation } from '#core/records/conversation.ts'
import type { ChatMessage } from '#core/records/message.ts'
import { senderIdOf } from '../bubble-facts.ts'
import { textDirectionOf } from '../text/text-direction.ts'
import { AnswerRating } from './AnswerRating.tsx'
import { copyMessageText } from './copy-message-text.ts'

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

/** Below an answer of the assistant, and below what was said to it. */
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
