/*
 * Draws the given conversations as rows of one card, with placeholder rows while loading and a
 * hint when there is nobody to talk to yet. Titles and times are worked out here and passed down
 * as plain strings, which the memoised rows can compare by value. It holds no list state of its
 * own: loading, failure and search are told to it by the caller.
 */
import { useTranslation } from 'react-i18next'
import type { Conversation } from '#core/records/conversation.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { hasBotParticipant } from '#lib/messages/bot-ids.ts'
import { SilentBoundary } from '#ui/screen/SilentBoundary.tsx'
import { useToday } from '#ui/time/use-today.ts'
import { ConversationRow } from './ConversationRow.tsx'
import { relativeDayLabel, rowTitle } from './row-text.ts'
import '../texts.ts'

interface ConversationListViewProps {
  conversations: readonly Conversation[]
  selectedConversationId: string | null
  /** Called with a conversation's id. The rows are drawn again whenever this is another function. */
  onConversationSelect: (conversationId: string) => void
  isLoading?: boolean
  /**
   * Only keeps the hint about an empty list away. The failure itself is not shown here, so the
   * caller has to say it.
   */
  loadFailed?: boolean
  /** Whether a search leaves conversations out: an empty list does not mean then that there are none. */
  isSearch?: boolean
}

export function ConversationListView({
  conversations,
  selectedConversationId,
  onConversationSelect,
  isLoading = false,
  loadFailed = false,
  isSearch = false,
}: ConversationListViewProps) {
  const { t, i18n } = useTranslation('chat')
  const { t: common } = useTranslation()
  const selfId = useAuthStore((state) => state.userId)
  // The result is left unused. The call is here for the redraw, because the labels made below
  // depend on which day it is: this morning's 09:30 has to become "Yesterday".
  useToday()

  const texts = { t, language: i18n.language, brand: common('brand.name') }
  // True for no conversations at all, and also when each of them has a bot in it. With just the
  // assistant's chat, its row and the hint appear together; one more chat without a bot removes
  // the hint.
  const isEmpty = !isLoading && !loadFailed && !isSearch && conversations.every(hasBotParticipant)
  // The status element stays in the page and only its text comes and goes, since screen readers
  // announce changes within a live region that is already there.
  return (
    <>
      <span role="status" className="sr-only">
        {isLoading && common('states.loading')}
      </span>
      {(isLoading || conversations.length > 0) && (
        <ul
          aria-label={common('nav.chats')}
          aria-busy={isLoading}
          className="overflow-hidden rounded-card border border-hairline bg-card"
        >
          {conversations.map((conversation, index) => (
            <SilentBoundary key={conversation.conversationId}>
              <ConversationRow
                conversation={conversation}
                title={rowTitle(conversation, selfId, texts)}
                time={relativeDayLabel(
                  conversation.latestStartedAt,
                  i18n.language,
                  common('states.yesterday'),
                )}
                isFirst={index === 0}
                isSelected={conversation.conversationId === selectedConversationId}
                onConversationSelect={onConversationSelect}
              />
            </SilentBoundary>
          ))}
          {isLoading && <SkeletonRows count={conversations.length > 0 ? 3 : 5} />}
        </ul>
      )}
      {isEmpty && (
        <div className="px-6 py-8 text-center [text-wrap:pretty]">
          <p className="font-semibold leading-snug text-heading">{t('list.emptyTitle')}</p>
          <p className="mt-1 text-small text-text-muted">{t('list.emptyHint')}</p>
        </div>
      )}
    </>
  )
}

/**
 * Five of these fill an empty list, and three follow rows that are already known. Their minimum
 * height is that of a real row, so the list moves little when the rows arrive.
 */
function SkeletonRows({ count }: { count: number }) {
  return Array.from({ length: count }, (_, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the rows are all alike.
    <li key={index} aria-hidden="true" className="flex min-h-[4.5rem] items-center gap-3 px-3">
      <span className="qu-skeleton size-12 flex-none !rounded-pill" />
      <span className="grid flex-1 gap-2.5">
        <span className="qu-skeleton h-3.5 w-[45%]" />
        <span className="qu-skeleton h-3 w-3/4" />
      </span>
    </li>
  ))
}
