import { Flag, Reply, SendHorizontal, Trash2, X } from 'lucide-react'
import { type FormEvent, useEffect, useMemo, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { queryClient } from '#core/cache/query-client.ts'
import { roomsErrorOf } from '#core/records/room.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { TextInput } from '#ui/controls/TextInput.tsx'
import { type ActionOption, ActionSheet } from '#ui/overlays/ActionSheet.tsx'
import { Dialled } from '#ui/text/Dialled.tsx'
import type { EventComment } from '../../api/event-records.ts'
import { eventCommentsKey } from '../../api/keys.ts'
import { roomsApi } from '../../api/rooms-api.ts'
import { liveTheme } from '../../rules/live-theme.ts'
import { type RoomWrite, useRoomWrite } from '../../use-room-write.ts'
import { nameOf } from '../parts/LiveFace.tsx'
import { stripClass } from '../parts/strip.ts'
import { LiveSheet, type SheetProps } from '../sheets/LiveSheet.tsx'
import { CommentList } from './CommentList.tsx'
import { clearSent, commentDrafts, writeComment } from './drafts.ts'
import {
  flattenEventComments,
  isCommentRemoved,
  knownComments,
  readCommentsAgain,
  useEventComments,
} from './use-event-comments.ts'

const POLL_MS = 10_000

const COMMENT_REPORT_REASONS = [
  { id: 'harassment', key: 'reasonHarassment' },
  { id: 'spam', key: 'reasonSpam' },
  { id: 'inappropriate', key: 'reasonInappropriate' },
  { id: 'privacy', key: 'reasonPrivacy' },
  { id: 'unsafe_advice', key: 'reasonUnsafeAdvice' },
  { id: 'other', key: 'reasonOther' },
] as const

interface EventRef {
  roomId: string
  eventId: string
}

interface EventCommentsSheetProps extends SheetProps, EventRef {
  commentsEnabled: boolean
  isStaff: boolean
  selfId: string | null
}

/**
 * The writes of an event's comments, one at a time; a press meanwhile is dropped. A new comment has a
 * `subject` of its own, and so waits for no removal whose end is not known.
 */
function useCommentWrites<Words>(
  { roomId, eventId }: EventRef,
  subject: 'new comment' | 'comments',
  endings?: Parameters<typeof useRoomWrite<Words>>[1],
) {
  const { t } = useTranslation('rooms')
  const { isStill: busy, write } = useRoomWrite(`event ${eventId} ${subject}`, endings)
  return {
    busy,
    refresh: () => queryClient.invalidateQueries({ queryKey: eventCommentsKey(roomId, eventId) }),
    write: (one: Omit<RoomWrite<EventComment[]>, 'failed'>) =>
      void write<EventComment[]>({
        ...one,
        failed(failure) {
          const { code, message } = roomsErrorOf(failure)
          const isOff = code === 'COMMENTS_OFF'
          return isOff ? t('liveV2.commentsOff') : (message ?? t('errors.generic'))
        },
      }),
  }
}

export function EventCommentsSheet(props: EventCommentsSheetProps) {
  const { roomId, eventId, commentsEnabled, open, onOpenChange } = props
  const { t } = useTranslation('rooms')
  const writes = useCommentWrites(props, 'comments')
  const { busy, write } = writes
  const [chosen, setChosen] = useState<EventComment | null>(null)
  const [reported, setReported] = useState<EventComment | null>(null)
  const [sentCount, setSentCount] = useState(0)

  function optionsFor(comment: EventComment): ActionOption[] {
    const reply = {
      key: 'reply',
      icon: <Reply className="rtl:-scale-x-100" />,
      title: t('liveV2.commentReply'),
      chevron: false,
      onSelect: () => commentDrafts.change(eventId, { replyTo: comment }),
    }
    const report = {
      key: 'report',
      icon: <Flag />,
      title: t('liveV2.commentReport'),
      onSelect: () => setReported(comment),
    }
    const remove: ActionOption = {
      key: 'remove',
      icon: <Trash2 />,
      title: t('liveV2.commentRemove'),
      tone: 'danger',
      disabled: busy,
      onSelect: () =>
        write({
          carries: { [comment.commentId]: 'removed' },
          isRecord: true,
          done: t('liveV2.commentRemoved'),
          send: () => roomsApi.deleteEventComment(roomId, eventId, comment.commentId),
          find: () => isCommentRemoved(roomId, eventId, comment.commentId),
          refresh: writes.refresh,
        }),
    }
    const mayRemove = props.isStaff || comment.userId === props.selfId
    return [...(commentsEnabled ? [reply] : []), report, ...(mayRemove ? [remove] : [])]
  }

  const reasonsFor = ({ commentId }: EventComment) =>
    COMMENT_REPORT_REASONS.map(({ id, key }) => ({
      key: id,
      title: t(`liveV2.${key}`),
      chevron: false,
      disabled: busy,
      onSelect: () =>
        write({
          carries: { [`report of ${commentId}`]: id },
          isRecord: true,
          done: t('liveV2.reportSentToast'),
          send: () => roomsApi.reportEventComment(roomId, eventId, commentId, id),
        }),
    }))

  return (
    <>
      <LiveSheet
        open={open}
        onOpenChange={onOpenChange}
        title={t('liveV2.commentsTitle')}
        description={t('eventDetails.commentsNote')}
        className="h-[calc(var(--qu-viewport-h)*0.72)] overflow-y-hidden"
      >
        <Thread roomId={roomId} eventId={eventId} sentCount={sentCount} onMore={setChosen} />
        <div className={`-mx-5 flex-none border-t px-gutter pt-3 ${liveTheme.hairline}`}>
          {commentsEnabled ? (
            <Composer
              roomId={roomId}
              eventId={eventId}
              selfId={props.selfId}
              onSent={() => setSentCount((count) => count + 1)}
            />
          ) : (
            <p className={`py-2 text-center text-small ${liveTheme.sub}`}>
              {t('liveV2.commentsOff')}
            </p>
          )}
        </div>
      </LiveSheet>
      <ActionSheet
        open={chosen !== null}
        onOpenChange={() => setChosen(null)}
        title={<bdi>{chosen && nameOf(chosen)}</bdi>}
        options={chosen ? optionsFor(chosen) : []}
      />
      <ActionSheet
        open={reported !== null}
        onOpenChange={() => setReported(null)}
        title={t('liveV2.reportTitle')}
        options={reported ? reasonsFor(reported) : []}
      />
    </>
  )
}

interface ThreadProps extends EventRef {
  sentCount: number
  onMore(comment: EventComment): void
}

/** The comments, read again and again for as long as the sheet is open. */
function Thread({ roomId, eventId, ...list }: ThreadProps) {
  const { t } = useTranslation('rooms')
  const read = useEventComments(roomId, eventId, { refetchInterval: POLL_MS, staleTime: 0 })
  const comments = useMemo(() => flattenEventComments(read.data?.pages), [read.data])
  if (comments.length > 0) {
    const older = read.hasNextPage && (
      <AppButton
        aria-label={t('liveV2.commentsOlder')}
        className="mt-1"
        size="sm"
        busy={read.isFetchingNextPage}
        onClick={() => void read.fetchNextPage()}
      >
        …
      </AppButton>
    )
    return <CommentList {...list} comments={comments} above={older} />
  }
  const hasFailed = read.isError && !read.data
  const news = hasFailed ? 'commentsFailed' : read.data ? 'commentsEmpty' : 'commentsLoading'
  return (
    <div
      className={`grid flex-1 place-content-center justify-items-center gap-3 text-center ${liveTheme.sub}`}
    >
      <p role="status">{t(`eventDetails.${news}`)}</p>
      {hasFailed && (
        <AppButton onClick={() => void read.refetch()}>{t('eventDetails.commentsRetry')}</AppButton>
      )}
    </div>
  )
}

interface ComposerProps extends EventRef {
  selfId: string | null
  onSent(): void
}

function Composer({ roomId, eventId, selfId, onSent }: ComposerProps) {
  const { t } = useTranslation('rooms', { keyPrefix: 'liveV2' })
  const { t: common } = useTranslation()
  const draft = commentDrafts.useForm(eventId)
  const writes = useCommentWrites<typeof draft>({ roomId, eventId }, 'new comment', {
    onSaved({ carries }) {
      clearSent(eventId, carries)
      // Not waited for: the next comment may follow at once.
      void writes.refresh().then(onSent)
    },
    onEarlier: ({ carries }) => clearSent(eventId, carries),
  })
  const { replyTo } = draft
  const text = draft.text.trim()
  const field = useRef<HTMLInputElement>(null)
  useEffect(() => {
    if (replyTo) field.current?.focus()
  }, [replyTo])

  function send(event: FormEvent): void {
    event.preventDefault()
    if (!text) return
    field.current?.focus()
    const carries = { ...draft, sent: draft.text }
    commentDrafts.change(eventId, carries)
    writes.write({
      carries,
      second: 'double',
      known: () => knownComments(roomId, eventId),
      send: () => roomsApi.postEventComment(roomId, eventId, text, replyTo?.commentId),
      async find({ known, beyond }) {
        const ids = new Set(known.map(({ commentId }) => commentId))
        const own = (await readCommentsAgain(roomId, eventId)).filter(
          (one) => one.userId === selfId && one.text === text && !ids.has(one.commentId),
        )
        return own.length > beyond
      },
    })
  }

  return (
    <form onSubmit={send} className="flex flex-col gap-2">
      {replyTo && (
        <div className={`${stripClass} !min-h-0 !py-0`}>
          <Reply aria-hidden="true" className={`rtl:-scale-x-100 ${liveTheme.sub}`} />
          <bdi className="max-w-[45%] flex-none truncate font-bold">{nameOf(replyTo)}</bdi>
          <bdi className="truncate">
            <Dialled text={replyTo.text} />
          </bdi>
          <IconButton
            aria-label={common('actions.cancel')}
            className="-me-3 ms-auto"
            onClick={() => commentDrafts.change(eventId, { replyTo: null })}
          >
            <X aria-hidden="true" size={18} />
          </IconButton>
        </div>
      )}
      <div className="flex items-center gap-2">
        <TextInput
          ref={field}
          aria-label={t('commentsPlaceholder')}
          placeholder={t('commentsPlaceholder')}
          enterKeyHint="send"
          autoComplete="off"
          dir={draft.text ? 'auto' : undefined}
          value={draft.text}
          onChange={({ target }) => writeComment(roomId, eventId, target.value)}
          className="h-tap rounded-pill bg-live-page px-4"
        />
        <IconButton
          type="submit"
          aria-label={t('commentsPlaceholder')}
          disabled={writes.busy || !text}
          className="rounded-pill bg-cta text-on-dark hover:bg-cta-hover"
        >
          <SendHorizontal aria-hidden="true" size={20} className="rtl:-scale-x-100" />
        </IconButton>
      </div>
    </form>
  )
}
