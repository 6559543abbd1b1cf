/*
 * Stands in the place of a message that was removed, and says whether moderation did it. The
 * message's text is never shown; it serves only to choose between the two sentences.
 */
import { Ban } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { bubbleWidthClass, chatBubbleLayout } from '../chat-bubble-layout.ts'

/**
 * Compared with the whole text, so anything before or after it leads to the ordinary deleted
 * sentence.
 */
const REMOVED_BY_MODERATION = '[[moderation:removed]]'

interface DeletedMessageProps {
  text: string
  isOwn: boolean
  /** Leaves the place of a face free, so that it stands in line with the others. */
  hasFaces: boolean
}

export function DeletedMessage({ text, isOwn, hasFaces }: DeletedMessageProps) {
  const { t } = useTranslation('chat')
  const { row } = chatBubbleLayout(isOwn)
  return (
    <div className={row}>
      {hasFaces && <div className="w-8 flex-none" />}
      <p
        className={`flex items-center gap-1.5 rounded-bubble border border-hairline px-3 py-1.5 text-small text-text-muted ${bubbleWidthClass}`}
      >
        <Ban aria-hidden="true" size={16} className="flex-none" />
        <i>
          {t(text === REMOVED_BY_MODERATION ? 'message.removedByModeration' : 'message.deleted')}
        </i>
      </p>
    </div>
  )
}
