import { memo } from 'react'
import { useTranslation } from 'react-i18next'
import { displayNameFor } from '#core/people/display-name.ts'
import type { ConversationParticipant } from '#core/records/conversation.ts'
import type { MessageComment } from '#realtime/messages/message-records.ts'
import { PersonAvatar } from '#ui/avatar/PersonAvatar.tsx'
import { WrittenText } from '#ui/text/WrittenText.tsx'
import { formatTime } from '#ui/time/format.ts'
import { useAssetUrl } from '#uploads/stored/use-attachment-url.ts'
import type { PendingComment } from './comment-thread.ts'

interface CommentRowProps {
  comment: MessageComment | PendingComment
  author: ConversationParticipant | undefined
  isOwn: boolean
  onRetry: (id: string) => void
}

export const CommentRow = memo(function CommentRow(props: CommentRowProps) {
  const { comment, author, isOwn, onRetry } = props
  const { _id, sender, text, createdAt, deletedAt } = comment
  const { t, i18n } = useTranslation('chat')
  const picture = useAssetUrl(author?.avatarUrl)
  const name = displayNameFor({ name: author?.name, userId: sender.userId })
  const hasFailed = 'hasFailed' in comment && comment.hasFailed
  const isOnItsWay = 'hasFailed' in comment && !hasFailed
  return (
    <li className="flex gap-3 py-2.5">
      <PersonAvatar size={32} name={name} src={picture} className="flex-none" />
      <div className="min-w-0 flex-1">
        {/* As wide as what it says, so that a text in the other direction stays beside its writer. */}
        <div className={`flex flex-col items-start ${isOnItsWay ? 'opacity-60' : ''}`}>
          <p className="flex max-w-full items-baseline gap-2 text-caption text-text-muted">
            <bdi className="truncate font-semibold text-text-secondary">
              {isOwn ? t('comments.you') : name}
            </bdi>
            <bdi dir="ltr" className="flex-none text-micro">
              {formatTime(createdAt, i18n.language)}
            </bdi>
          </p>
          {deletedAt ? (
            <i className="text-text-muted">{t('comments.deleted')}</i>
          ) : (
            <WrittenText className="max-w-full text-start">{text}</WrittenText>
          )}
        </div>
        {hasFailed && (
          <p role="alert" className="flex items-center gap-2 text-small text-error-text">
            {t('message.notSent')}
            <button
              type="button"
              onClick={() => onRetry(_id)}
              className="qu-hit min-h-9 px-2 font-semibold text-teal"
            >
              {t('message.retry')}
            </button>
          </p>
        )}
      </div>
    </li>
  )
})
