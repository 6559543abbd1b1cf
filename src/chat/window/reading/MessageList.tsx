import { ArrowDown, MessageCircle } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useChatUiStore } from '#core/conversation/chat-ui-store.ts'
import { EmptyState } from '#ui/status/EmptyState.tsx'
import { LoadFailedPanel } from '#ui/status/LoadFailedPanel.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import { chatBubbleLayout } from '../../message/chat-bubble-layout.ts'
import { DropOverlay } from '../writing/DropOverlay.tsx'
import { useFileDrop } from '../writing/use-file-drop.ts'
import { VirtualMessages, type VirtualMessagesProps } from './VirtualMessages.tsx'

interface MessageListProps extends VirtualMessagesProps {
  label: string
  isLoading: boolean
  isError: boolean
  retry: () => void
  /** Absent while no file can be attached. */
  onDropFiles?: (files: readonly File[]) => void
  /** What stands below the messages and scrolls with them. */
  children: ReactNode
}

/** A conversation's messages, from the oldest that is loaded to what is on its way. */
export function MessageList(props: MessageListProps) {
  const { label, isLoading, isError, retry, onDropFiles, children, ...list } = props
  const [scroller, setScroller] = useState<HTMLDivElement | null>(null)
  const [tail, setTail] = useState<HTMLDivElement | null>(null)
  const { isOver, dropHandlers } = useFileDrop(onDropFiles)
  const isEmpty = list.messages.length === 0

  return (
    <div className="relative min-h-0 flex-1">
      {/* New messages are announced with their sender, so the log itself stays quiet. */}
      <div
        ref={setScroller}
        data-chat-scroller=""
        role="log"
        aria-live="off"
        aria-label={label}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls what has the focus.
        tabIndex={0}
        className="flex h-full flex-col overflow-y-auto overscroll-contain px-3 outline-offset-[-2px] [overflow-anchor:none]"
        {...dropHandlers}
      >
        {/* A short conversation lies at the end, near the thumb. */}
        {(isLoading || !isEmpty) && <div className="flex-1" />}
        {isLoading && <MessagesOnTheirWay />}
        {!isLoading && isEmpty && isError && <LoadFailedPanel onRetry={retry} />}
        {!isLoading && isEmpty && !isError && <NoMessages />}
        {!isLoading && !isEmpty && scroller && tail && (
          <VirtualMessages {...list} frame={{ scroller, tail }} />
        )}
        <div ref={setTail} className="flex-none pb-3">
          {children}
        </div>
      </div>
      <DropOverlay isActive={isOver} />
      <NewMessagesButton onPress={() => list.ref.current?.scrollToLatest('auto')} />
    </div>
  )
}

const PLACEHOLDERS = [168, 216, 264, 168, 216]

function MessagesOnTheirWay() {
  const { t } = useTranslation()
  return (
    <div role="status" aria-label={t('states.loading')} className="grid gap-3">
      {PLACEHOLDERS.map((width, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they never change.
        <div key={index} className={chatBubbleLayout(index % 2 === 1).row}>
          <div style={{ width }} className="qu-skeleton h-11 rounded-bubble" />
        </div>
      ))}
    </div>
  )
}

/** The text's first part is a title; what follows a dash says more. */
function NoMessages() {
  const { t } = useTranslation('chat')
  const [title, ...rest] = t('window.noMessages').split(/\s+—\s+/)
  return (
    <EmptyState
      icon={<MessageCircle />}
      title={title}
      body={
        rest.length > 0 && (
          <span className="inline-block first-letter:uppercase">{rest.join(' — ')}</span>
        )
      }
      className="flex-1 justify-center"
    />
  )
}

/** Tells the reader who is further up what has arrived, and takes them there. */
function NewMessagesButton({ onPress }: { onPress: () => void }) {
  const { t, i18n } = useTranslation('chat')
  const count = useChatUiStore((state) => state.newMessagesCount)
  // The last count is still to be read while the button slides away.
  const [shownCount, setShownCount] = useState(count)
  if (count > 0 && count !== shownCount) setShownCount(count)
  const num = localizeDigits(shownCount, i18n.language)

  return (
    <div className="pointer-events-none absolute inset-x-0 bottom-3 z-bar flex justify-center">
      <button
        type="button"
        aria-label={t('window.jumpToLatest')}
        title={t('window.jumpToLatest')}
        onClick={onPress}
        className={`pointer-events-auto flex min-h-tap items-center gap-2 rounded-pill border border-hairline bg-card px-4 text-small font-semibold text-teal shadow-float transition-[opacity,transform,visibility] duration-base ${
          count > 0 ? '' : 'invisible translate-y-2 opacity-0'
        }`}
      >
        <ArrowDown aria-hidden="true" size={18} />
        {t('window.newMessages', { count: shownCount, num })}
      </button>
    </div>
  )
}
