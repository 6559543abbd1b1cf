import { useVirtualizer } from '@tanstack/react-virtual'
import { Ellipsis } from 'lucide-react'
import { memo, type ReactNode, useCallback, useLayoutEffect, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { lookUp } from '#lib/look-up.ts'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { Dialled } from '#ui/text/Dialled.tsx'
import { formatTime } from '#ui/time/format.ts'
import type { EventComment } from '../../api/event-records.ts'
import { LIVE_ROLE_LABELS, liveTheme } from '../../rules/live-theme.ts'
import { roomTint } from '../../rules/rooms.ts'
import { LiveFace, nameOf, RolePill } from '../parts/LiveFace.tsx'

/** The text colours of the tints themselves cannot be read on the dark. */
const NAME_COLOURS = {
  sage: 'text-live-name-sage',
  honey: 'text-live-name-honey',
  info: 'text-live-name-info',
}

const ROW_ESTIMATE = 64
const ABOVE_HEIGHT = 52
/** So near the end a reader counts as following the newest. */
const END_THRESHOLD = 80

interface CommentListProps {
  comments: readonly EventComment[]
  /** Leads to older comments. */
  above: ReactNode
  /** A new value brings the newest comment into sight. */
  sentCount: number
  onMore(comment: EventComment): void
}

/** A thread has no limit: only what is near the reader is drawn. */
export function CommentList({ comments, above, sentCount, onMore }: CommentListProps) {
  const { t } = useTranslation('rooms')
  const scroller = useRef<HTMLElement>(null)
  const list = useVirtualizer({
    count: comments.length,
    getScrollElement: () => scroller.current,
    getItemKey: useCallback((index: number) => comments[index]?.commentId ?? index, [comments]),
    estimateSize: () => ROW_ESTIMATE,
    overscan: 6,
    paddingStart: above ? ABOVE_HEIGHT : 0,
    anchorTo: 'end',
    followOnAppend: true,
    scrollEndThreshold: END_THRESHOLD,
  })
  list.shouldAdjustScrollPositionOnItemSizeChange = ({ start }) => start < (list.scrollOffset ?? 0)
  // biome-ignore lint/correctness/useExhaustiveDependencies: also after each comment of one's own.
  useLayoutEffect(() => list.scrollToEnd(), [list, sentCount])

  // A keyboard, or the line of a reply, takes its room from the upper comments.
  useLayoutEffect(() => {
    const element = scroller.current
    if (!element) return
    let height = element.clientHeight
    const sizes = new ResizeObserver(() => {
      element.scrollBy(0, Math.max(0, height - element.clientHeight))
      height = element.clientHeight
    })
    sizes.observe(element)
    return () => sizes.disconnect()
  }, [])

  return (
    <section
      ref={scroller}
      aria-label={t('liveV2.commentsTitle')}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls.
      tabIndex={0}
      className="relative -mx-5 min-h-0 flex-1 overflow-y-auto overscroll-contain -outline-offset-2 [overflow-anchor:none]"
    >
      <div className="absolute inset-x-0 top-0 z-bar flex justify-center">{above}</div>
      <ul style={{ height: list.getTotalSize() }}>
        {list.getVirtualItems().map(({ index, key, start }) => {
          const comment = comments[index]
          return (
            <li
              key={key}
              ref={list.measureElement}
              data-index={index}
              className="absolute inset-x-0 top-0 [contain:layout_style]"
              style={{ transform: `translateY(${start}px)` }}
            >
              {comment && <EventCommentRow comment={comment} onMore={onMore} />}
            </li>
          )
        })}
      </ul>
    </section>
  )
}

const EventCommentRow = memo(function EventCommentRow(props: {
  comment: EventComment
  onMore(comment: EventComment): void
}) {
  const { t, i18n } = useTranslation('rooms')
  const { comment } = props
  const roleKey = lookUp(LIVE_ROLE_LABELS, comment.role)
  return (
    <div className="flex items-start gap-3 px-5 py-2">
      <LiveFace person={comment} size={36} />
      <div className="min-w-0 flex-1">
        <p className={`flex items-center gap-1.5 text-micro ${liveTheme.sub}`}>
          <bdi
            className={`truncate text-caption font-bold ${NAME_COLOURS[roomTint(comment.userId)]}`}
          >
            {nameOf(comment)}
          </bdi>
          {roleKey && <RolePill labelKey={roleKey} />}
          <bdi dir="ltr">{formatTime(comment.createdAt, i18n.language)}</bdi>
        </p>
        {comment.removed ? (
          <p className={`text-small ltr:italic ${liveTheme.sub}`}>{t('liveV2.commentRemoved')}</p>
        ) : (
          <>
            {comment.replyToSnippet && (
              <p
                className={`my-1 flex border-s-2 border-live-micro ps-2 text-caption ${liveTheme.sub}`}
              >
                <bdi className="truncate">
                  <Dialled text={comment.replyToSnippet} />
                </bdi>
              </p>
            )}
            <p className="whitespace-pre-wrap [overflow-wrap:anywhere]">
              <bdi>
                <Dialled text={comment.text} />
              </bdi>
            </p>
          </>
        )}
      </div>
      {!comment.removed && (
        <IconButton
          aria-label={t('liveV2.ctlMore')}
          className={`-mx-2.5 -mt-1.5 ${liveTheme.sub}`}
          onClick={() => props.onMore(comment)}
        >
          <Ellipsis aria-hidden="true" size={20} />
        </IconButton>
      )}
    </div>
  )
})
