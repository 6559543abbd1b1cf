import { type RefObject, useEffect, useImperativeHandle } from 'react'
import { useTranslation } from 'react-i18next'
import type { ChatMessage } from '#core/records/message.ts'
import { lastBotMessageId } from '#lib/messages/bot-ids.ts'
import { registerList, tellRest } from '#realtime/messages/reading-back.ts'
import { Spinner } from '#ui/status/Spinner.tsx'
import { formatDayMonth } from '#ui/time/format.ts'
import { useToday } from '#ui/time/use-today.ts'
import { useLatest } from '#ui/use-latest.ts'
import type { JumpRequest } from '../chat-window-props.ts'
import { dayLabel, OLDER_MESSAGES_HEIGHT, rowPlace } from './list-rules.ts'
import { MessageRow, type SharedRowProps } from './MessageRow.tsx'
import { useAnswered } from './use-answered.ts'
import { useArrivals } from './use-arrivals.ts'
import { type ListFrame, type ListVirtualizer, useEndOfList } from './use-end-of-list.ts'
import { type JumpOptions, useJumps } from './use-jumps.ts'
import { useMessageVirtualizer } from './use-message-virtualizer.ts'
import { useOlderMessages } from './use-older-messages.ts'

/** What the rest of the window can ask of the list. */
export interface MessageListHandle {
  /** Leads to the newest message, and gives up a jump that is on its way. */
  scrollToLatest(behavior?: 'smooth' | 'auto'): void
  jumpToMessage(messageId: string, options?: JumpOptions): Promise<void>
  /** Takes the mark away, and gives up a jump that is on its way. */
  endJump(): void
}

export interface VirtualMessagesProps {
  messages: readonly ChatMessage[]
  hasMoreOlder: boolean
  isLoadingMore: boolean
  loadOlderMessages: () => void
  shared: SharedRowProps
  jumpRequest?: JumpRequest | null
  ref: RefObject<MessageListHandle | null>
}

/** The messages themselves; of a long history only those near the reader are drawn. */
export function VirtualMessages({
  frame,
  messages,
  shared,
  jumpRequest,
  ref,
  ...older
}: VirtualMessagesProps & { frame: ListFrame }) {
  const { hasMoreOlder, isLoadingMore } = older
  const { conversationId, currentUserId } = shared
  const { virtualizer, keepDrawn, bringsOlder } = useMessageVirtualizer(
    messages,
    hasMoreOlder,
    frame.scroller,
  )
  const { isSettled, isAtEnd, scrollToLatest, goToMessage } = useEndOfList(virtualizer, frame)
  useShownList(conversationId, messages, virtualizer, isAtEnd)
  const jumps = { conversationId, messages, isSettled, goToMessage, request: jumpRequest }
  const { highlightedId, jumpToMessage, giveUpJump, endJump } = useJumps(jumps)
  const appearing = useArrivals(messages, currentUserId, { isAtEnd, scrollToLatest })
  useOlderMessages(virtualizer, isSettled, { messages, ...older })
  useImperativeHandle(ref, () => ({
    scrollToLatest(behavior) {
      giveUpJump()
      scrollToLatest(behavior)
    },
    jumpToMessage,
    endJump,
  }))

  const dayTexts = useDayTexts()
  const answeredBy = useAnswered(messages, virtualizer, bringsOlder)
  const latestBotAnswer = shared.isBotConversation ? lastBotMessageId(messages) : null

  return (
    <div ref={virtualizer.containerRef} className="relative flex-none">
      {hasMoreOlder && <OlderMessages isLoading={isLoadingMore} onLoad={older.loadOlderMessages} />}
      {virtualizer.getVirtualItems().map(({ index, key }) => {
        const message = messages[index]
        if (!message) return null
        const { startsDay, startsRun } = rowPlace(messages, index, hasMoreOlder)
        return (
          <div
            key={key}
            ref={virtualizer.measureElement}
            data-index={index}
            // Contained, the rows that stay are neither laid out nor painted again. The margin is for
            // what hangs out of a row; a browser without it would cut that off.
            className="absolute inset-x-0 [contain:layout] [overflow-clip-margin:3rem] supports-[overflow-clip-margin:3rem]:[contain:layout_paint]"
          >
            <MessageRow
              message={message}
              answered={answeredBy(message, index)}
              day={startsDay ? dayLabel(message.createdAt, dayTexts) : null}
              startsRun={startsRun}
              isNew={appearing.has(message._id)}
              isHighlighted={message._id === highlightedId}
              isLatestBotAnswer={message._id === latestBotAnswer}
              keepDrawn={keepDrawn}
              shared={shared}
            />
          </div>
        )
      })}
    </div>
  )
}

/** Tells those who change the messages whether the reader is further up, or is scrolling past them. */
function useShownList(
  conversationId: string,
  messages: readonly ChatMessage[],
  virtualizer: ListVirtualizer,
  isAtEnd: RefObject<boolean>,
): void {
  const latest = useLatest(messages)
  useEffect(
    () =>
      registerList(conversationId, {
        isReadBack: () => !isAtEnd.current,
        isPassing() {
          const { isScrolling, range, options } = virtualizer
          const isEndInView = range === null || range.endIndex >= options.count - 1
          return isScrolling && !isAtEnd.current && !isEndInView
        },
        inView() {
          const { startIndex = 0, endIndex = -1 } = virtualizer.range ?? {}
          const shown = latest.current.slice(startIndex, endIndex + 1)
          const places = shown.flatMap(({ serverSeq }) => serverSeq ?? [])
          const answered = new Set(shown.flatMap(({ replyTo }) => replyTo ?? []))
          const quoted =
            answered.size > 0 ? latest.current.filter((it) => answered.has(it._id)) : []
          return [
            { from: Math.min(...places), below: Math.max(...places) + 1 },
            ...quoted.map(({ serverSeq = 0 }) => ({ from: serverSeq, below: serverSeq + 1 })),
          ]
        },
      }),
    [conversationId, latest, virtualizer, isAtEnd],
  )
  const { isScrolling } = virtualizer
  useEffect(() => {
    if (!isScrolling) tellRest(conversationId)
  }, [isScrolling, conversationId])
}

function useDayTexts() {
  const { t, i18n } = useTranslation()
  useToday()
  return {
    today: t('states.today'),
    yesterday: t('states.yesterday'),
    date: (instant: string) => formatDayMonth(instant, i18n.language),
  }
}

/** The list loads by itself as the reader comes near; a press helps where that has failed. */
function OlderMessages({ isLoading, onLoad }: { isLoading: boolean; onLoad: () => void }) {
  const { t } = useTranslation('chat')
  return (
    <button
      type="button"
      aria-disabled={isLoading}
      onClick={onLoad}
      style={{ height: OLDER_MESSAGES_HEIGHT }}
      className="absolute inset-x-0 top-0 flex items-center justify-center gap-2 text-caption text-text-muted"
    >
      {isLoading && <Spinner size={16} />}
      {t(isLoading ? 'window.loadingOlder' : 'window.scrollUpToLoad')}
    </button>
  )
}
