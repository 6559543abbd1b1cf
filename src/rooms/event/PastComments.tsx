import { useMemo } from 'react'
import { useTranslation } from 'react-i18next'
import { displayNameFor } from '#core/people/display-name.ts'
import { Avatar } from '#ui/avatar/Avatar.tsx'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { Skeleton } from '#ui/status/Skeleton.tsx'
import { MutedText, SectionTitle } from '#ui/text/StyledText.tsx'
import { WrittenText } from '#ui/text/WrittenText.tsx'
import { formatTime } from '#ui/time/format.ts'
import type { EventComment } from '../api/event-records.ts'
import { flattenEventComments, useEventComments } from '../live/comments/use-event-comments.ts'
import { initialOf, roomTint } from '../rules/rooms.ts'

/** What was written during an event that has ended. */
export function PastComments({ roomId, eventId }: { roomId: string; eventId: string }) {
  const { t } = useTranslation('rooms')
  const read = useEventComments(roomId, eventId)
  const pages = read.data?.pages
  const comments = useMemo(() => flattenEventComments(pages), [pages])
  const loadOlder = () => void read.fetchNextPage()
  return (
    <Card className="space-y-3">
      <div>
        <SectionTitle className="text-body">{t('eventDetails.commentsTitle')}</SectionTitle>
        <MutedText>{t('eventDetails.commentsNote')}</MutedText>
      </div>
      {read.isLoading && <Skeleton aria-label={t('eventDetails.commentsLoading')} />}
      {read.isSuccess && comments.length === 0 && (
        <p className="text-text-secondary">{t('eventDetails.commentsEmpty')}</p>
      )}
      {!read.isLoading && !read.isSuccess && (
        <div role="alert" className="qu-beside text-small">
          <span>{t('eventDetails.commentsFailed')}</span>
          <AppButton
            size="sm"
            busy={read.isFetching}
            onClick={read.isFetchNextPageError ? loadOlder : () => void read.refetch()}
          >
            {t('eventDetails.commentsRetry')}
          </AppButton>
        </div>
      )}
      {read.hasNextPage && !read.isError && (
        <AppButton
          size="sm"
          aria-label={t('eventsTab.loadMore')}
          busy={read.isFetchingNextPage}
          onClick={loadOlder}
        >
          …
        </AppButton>
      )}
      {comments.length > 0 && (
        <ul className="space-y-3">
          {comments.map((comment) => (
            <PastComment key={comment.commentId} comment={comment} />
          ))}
        </ul>
      )}
    </Card>
  )
}

function PastComment({ comment }: { comment: EventComment }) {
  const { t, i18n } = useTranslation('rooms')
  const name = displayNameFor({ name: comment.displayName, userId: comment.userId })
  return (
    <li className="flex gap-2.5">
      <Avatar aria-hidden="true" size={34} tone={roomTint(comment.userId)}>
        {initialOf(name)}
      </Avatar>
      <div className="min-w-0 flex-1 [overflow-wrap:anywhere]">
        <p className="flex items-baseline gap-2">
          <bdi className="text-small font-semibold text-heading">{name}</bdi>
          <span className="flex-none text-micro text-text-muted">
            {formatTime(comment.createdAt, i18n.language)}
          </span>
        </p>
        {comment.removed ? (
          <MutedText className="ltr:italic">{t('liveV2.commentRemoved')}</MutedText>
        ) : (
          <WrittenText>{comment.text}</WrittenText>
        )}
      </div>
    </li>
  )
}
