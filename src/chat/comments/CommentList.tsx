import { useEffect, useLayoutEffect, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import type { ConversationParticipant } from '#core/records/conversation.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { sheetScrollerClass } from '#ui/overlays/Sheet.tsx'
import { SilentBoundary } from '#ui/screen/SilentBoundary.tsx'
import { Skeleton } from '#ui/status/Skeleton.tsx'
import { CommentRow } from './CommentRow.tsx'
import type { CommentThread } from './comment-thread.ts'

interface CommentListProps {
  thread: CommentThread
  participants: readonly ConversationParticipant[]
}

const reducedMotion = matchMedia('(prefers-reduced-motion: reduce)')

/** Opens at the newest comment, goes to each new one, and keeps it above the keyboard. */
function useNewestInView(count: number) {
  const scroller = useRef<HTMLDivElement>(null)
  const lastCount = useRef(0)
  useLayoutEffect(() => {
    const isFirst = lastCount.current === 0
    const hasGrown = count > lastCount.current
    lastCount.current = count
    if (!hasGrown) return
    const behavior = isFirst || reducedMotion.matches ? 'auto' : 'smooth'
    scroller.current?.scrollTo({ top: scroller.current.scrollHeight, behavior })
  }, [count])
  useEffect(() => {
    const list = scroller.current
    if (!list) return undefined
    let height = list.clientHeight
    const sizes = new ResizeObserver(() => {
      const wasAtEnd = list.scrollTop + height >= list.scrollHeight - 1
      height = list.clientHeight
      if (wasAtEnd) list.scrollTop = list.scrollHeight
    })
    sizes.observe(list)
    return () => sizes.disconnect()
  }, [])
  return scroller
}

export function CommentList({ thread, participants }: CommentListProps) {
  const { t } = useTranslation('chat')
  const { t: common } = useTranslation()
  const { comments, pending, isLoading } = thread.useThread()
  const ownUserId = useAuthStore((state) => state.userId)
  const rows = [...comments, ...pending]
  const scroller = useNewestInView(rows.length)
  return (
    <div ref={scroller} className={sheetScrollerClass}>
      {isLoading && (
        <Skeleton lines={3} variant="row" aria-label={common('states.loading')} className="py-3" />
      )}
      {!isLoading && rows.length === 0 && (
        <p className="py-10 text-center text-small text-text-muted">{t('comments.empty')}</p>
      )}
      <ul>
        {rows.map((comment) => (
          <SilentBoundary key={comment._id}>
            <CommentRow
              comment={comment}
              author={participants.find(({ userId }) => userId === comment.sender.userId)}
              isOwn={comment.sender.userId === ownUserId}
              onRetry={thread.retry}
            />
          </SilentBoundary>
        ))}
      </ul>
    </div>
  )
}
