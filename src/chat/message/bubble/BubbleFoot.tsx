/*
 * Draws the last line of a bubble: a download link for each attachment that is not voice, a button
 * to the comments if there are some, and whatever the caller passes as children. It keeps no
 * state, and the row wraps when the bubble is narrow.
 */
import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import type { ChatMessage } from '#core/records/message.ts'
import { localizeDigits } from '#ui/time/format.ts'
import { AttachmentDownloadLink } from '../../media/AttachmentDownloadLink.tsx'
import { attachmentFileName, isVoiceLike } from '../../media/attachment-facts.ts'

interface BubbleFootProps {
  message: ChatMessage
  isOwn: boolean
  /**
   * Called with the message's id. Without it no comment button appears, whatever the count.
   */
  onOpenComments?: (messageId: string) => void
  /** The time. */
  children: ReactNode
}

/** What can be taken from a message, or read about it. */
export function BubbleFoot({ message, isOwn, onOpenComments, children }: BubbleFootProps) {
  const { t, i18n } = useTranslation('chat')
  const { attachments, commentCount: count = 0 } = message
  // Filtering comes before numbering, so the keys below count the files alone and not the voice
  // attachments.
  const files = attachments.filter((attachment) => !isVoiceLike(attachment))
  const colour = isOwn ? 'text-on-dark' : 'text-teal'
  // A file whose name comes out empty is offered as 'file', so that its link still has a name.
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-0.5">
      {files.map((attachment, index) => (
        <AttachmentDownloadLink
          // biome-ignore lint/suspicious/noArrayIndexKey: a message never changes their order.
          key={index}
          attachment={attachment}
          fileName={attachmentFileName(attachment) || 'file'}
          className={colour}
        />
      ))}
      {onOpenComments && count > 0 && (
        <button
          type="button"
          onClick={() => onOpenComments(message._id)}
          className={`qu-hit text-caption font-semibold leading-6 ${colour}`}
        >
          {t('message.comments', { count, num: localizeDigits(count, i18n.language) })}
        </button>
      )}
      {children}
    </div>
  )
}
