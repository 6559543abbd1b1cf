/*
 * Searches the messages of one conversation and lists what was found, with chips that narrow the
 * list. Typed text goes to a search object from `createMessageSearch`, and its `useSearch` hands
 * back the query, the result and the flags for loading and failure. The result then passes the
 * chosen filter, and each match is cut to a snippet with the sought words marked. Pressing a row
 * hands its place and the filtered list to `onJumpToMessage`.
 */
import { Search } from 'lucide-react'
import { type ReactNode, useEffect, useMemo, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { systemClock } from '#core/page/clock.ts'
import { nameOrNull } from '#lib/direction-overrides.ts'
import { callChipPreviewLabel } from '#lib/messages/call-chip.ts'
import { previewIn } from '#lib/messages/previews.ts'
import {
  conversationSettingsApi,
  type MessageMatch,
} from '#realtime/conversations/conversations-client.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { BackButton } from '#ui/controls/BackButton.tsx'
import { SearchInput } from '#ui/controls/SearchInput.tsx'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#ui/controls/Tabs.tsx'
import { EmptyState } from '#ui/status/EmptyState.tsx'
import { LoadFailedPanel } from '#ui/status/LoadFailedPanel.tsx'
import { Dialled } from '#ui/text/Dialled.tsx'
import { formatDayMonth, formatTime, localizeDigits } from '#ui/time/format.ts'
import type { JumpToMatch } from '../../window/chat-window-props.ts'
import { createMessageSearch } from './message-search.ts'
import {
  matchesPassing,
  type SearchResultFilter,
  searchResultFilters,
  searchSnippet,
} from './search-matches.ts'
import '../texts.ts'

interface ConversationSearchProps {
  conversationId: string
  currentUserId: string | null
  /** Stands beside what others wrote: the other person, or the title of the group. */
  peerName: string
  onJumpToMessage: JumpToMatch
  /** Leaves the search, where no bar above does. */
  onBack?: () => void
}

/** Finds what was said in one conversation. It fills a column and scrolls by itself. */
export function ConversationSearch(props: ConversationSearchProps) {
  const { conversationId, currentUserId, peerName, onJumpToMessage, onBack } = props
  const { t } = useTranslation('details')
  const [filter, setFilter] = useState<SearchResultFilter>('all')
  // The search has to outlast single renders, or typing would begin a new one each time. Another
  // conversation gets another search object.
  const search = useMemo(() => {
    // Binds the conversation, so the search object deals only with the text and the place before
    // which to look.
    const ask = (q: string, beforeSeq?: number) =>
      conversationSettingsApi.search(conversationId, q, beforeSeq)
    return createMessageSearch(ask, systemClock)
  }, [conversationId])
  // `stop` itself is the cleanup, so it runs on unmount and when another conversation replaces the
  // search. It is passed without its object, as `search.type` is below, so neither may rely on
  // `this`.
  useEffect(() => search.stop, [search])
  // `query` is what stands in the field, `result.q` is what the result answers. The rows and the
  // status use the latter, so the marks fit the matches even while somebody types on.
  const { query, result, isSearching, hasFailed, isLoadingOlder } = search.useSearch()
  // Filters only what has been loaded, without asking the service again. With 12 matches of which
  // 3 pass, the status counts 3, and those 3 are what a press hands on.
  const shown = useMemo(() => matchesPassing(filter, result?.matches ?? []), [filter, result])

  // The one `TabsContent` takes the current filter as its value, so it is the active panel under
  // every chip and only its list changes. The hint stands while there is neither a result nor a
  // search under way. `nextBeforeSeq` is checked by type and not by truth, so 0 would still offer
  // older messages.
  return (
    <Tabs
      value={filter}
      onValueChange={(value) => setFilter(value as SearchResultFilter)}
      className="min-h-0 flex-1 gap-0"
    >
      <div className="flex flex-none items-center gap-1 px-4 pb-2 pt-2">
        {onBack && <BackButton aria-label={t('back')} onClick={onBack} />}
        <SearchInput
          autoFocus
          data-initial-focus=""
          value={query}
          onChange={search.type}
          placeholder={t('searchPh')}
          aria-label={t('searchPh')}
          clearLabel={t('clearAria')}
          className="flex-1"
        />
      </div>
      <SearchFilters />
      <TabsContent
        value={filter}
        className="min-h-0 overflow-y-auto overscroll-contain px-4 pb-[calc(var(--qu-safe-bottom)+1rem)]"
      >
        {!result && !isSearching ? (
          <EmptyState icon={<Search />} title={t('searchHintT')} body={t('searchHintB')} />
        ) : (
          <>
            <SearchStatus
              {...{ isSearching, hasFailed }}
              count={shown.length}
              q={result?.q ?? ''}
            />
            {hasFailed && !isSearching && <LoadFailedPanel compact onRetry={search.searchAgain} />}
            <ul className="-mx-2">
              {shown.map((match) => (
                <li key={match.messageId}>
                  <SearchResultRow
                    match={match}
                    query={result?.q ?? ''}
                    sender={match.senderId === currentUserId ? t('you') : peerName}
                    onPress={() => onJumpToMessage(match.serverSeq, match.messageId, shown)}
                  />
                </li>
              ))}
            </ul>
            {typeof result?.nextBeforeSeq === 'number' && !isSearching && (
              <AppButton
                block
                className="mt-3"
                busy={isLoadingOlder}
                onClick={() => void search.loadOlder()}
              >
                {t(isLoadingOlder ? 'searching' : 'searchOlder')}
              </AppButton>
            )}
          </>
        )}
      </TabsContent>
    </Tabs>
  )
}

interface SearchStatusProps {
  isSearching: boolean
  hasFailed: boolean
  /**
   * Matches that pass the chosen filter, not all that were loaded.
   */
  count: number
  q: string
}

/**
 * The paragraph stays in place while its text changes, which lets the polite live region announce
 * each new status.
 */
function SearchStatus({ isSearching, hasFailed, count, q }: SearchStatusProps) {
  const { t, i18n } = useTranslation(['details', 'common'])
  // Only for display; the comparisons below use the plain number.
  const n = localizeDigits(count, i18n.language)
  // The order matters: a running search comes before failure and count, because those may still
  // belong to the answer before. A count of 0 during a search therefore reads as searching and not
  // as no results.
  const status = () => {
    if (isSearching) return t('searching')
    if (hasFailed) return t('common:loadFailed.title')
    if (count === 0) return t('noResults', { q })
    return t(count === 1 ? 'result1' : 'resultN', { n })
  }
  return (
    <p aria-live="polite" className="py-2 text-small text-text-muted [overflow-wrap:anywhere]">
      {status()}
    </p>
  )
}

/** Chips that narrow what was found. They belong into `Tabs`, whose value is the filter. */
function SearchFilters() {
  // Chips and their order come from `searchResultFilters`, so a new filter there appears here
  // without further change.
  const { t } = useTranslation('details')
  return (
    <TabsList
      aria-label={t('searchRow')}
      className="h-auto w-full flex-none gap-1.5 overflow-x-auto rounded-none border-0 bg-transparent px-4 py-1.5 shadow-none"
    >
      {searchResultFilters.map(({ filter, text }) => (
        <TabsTrigger
          key={filter}
          value={filter}
          className="min-h-8 flex-none border border-input-border bg-card px-2.5 data-[state=active]:border-sage-text data-[state=active]:bg-sage-tint data-[state=active]:text-sage-text data-[state=active]:shadow-none"
        >
          {t(text)}
        </TabsTrigger>
      ))}
    </TabsList>
  )
}

interface SearchResultRowProps {
  match: MessageMatch
  query: string
  sender: string
  onPress: () => void
}

function SearchResultRow({ match, query, sender, onPress }: SearchResultRowProps) {
  const { language } = useTranslation().i18n
  const { createdAt, body, fileName } = match
  // A body that stands for a call is shown by its label in the reader's language, which is why
  // this is tried before the body itself.
  const call = previewIn(language, callChipPreviewLabel(body) ?? '')
  // Takes the first that is not empty: call label, body, file name. `||` is needed here, since
  // `??` would stop at an empty string.
  const text = call || body || nameOrNull(fileName) || ''
  const { before, match: found, after } = searchSnippet(text, query)
  // Places of the match in the joined snippet: with "see " before it and "you" found, it runs from
  // 4 to 7.
  const from = before.length
  const to = from + found.length
  // `Dialled` may draw the text in several pieces, so each one gets the match's places less its
  // own start. A piece that starts at 5 gets -1 and 2 for a match from 4 to 7.
  return (
    <button
      type="button"
      onClick={onPress}
      className="block min-h-[3.75rem] w-full rounded-field px-2 py-2 text-start transition-colors duration-fast hover:bg-page"
    >
      <span className="flex items-baseline justify-between gap-3 text-caption">
        <bdi className="truncate font-semibold text-text-secondary">{sender}</bdi>
        <span className="flex-none text-micro text-text-muted">
          {formatDayMonth(createdAt, language)} · {formatTime(createdAt, language)}
        </span>
      </span>
      <span dir="auto" className="block truncate text-text">
        {/* What is sought may lie inside a phone number. */}
        <Dialled
          text={before + found + after}
          draw={(piece, start) => drawMarked(piece, from - start, to - start)}
        />
      </span>
    </button>
  )
}

/** What lies between two places of a text is marked; they may be outside it. */
function drawMarked(text: string, from: number, to: number): ReactNode {
  // `slice` counts negative places from the end, so they are raised to 0: -1 and 2 become 0 and 2,
  // which marks the first two characters. A place past the end needs no such care, as `slice`
  // stops there.
  const [start, end] = [Math.max(from, 0), Math.max(to, 0)]
  // The match lies wholly outside this piece, or is empty, so no empty mark is drawn. Places -5
  // and -2, for instance, both become 0.
  if (!text.slice(start, end)) return text
  return (
    <>
      {text.slice(0, start)}
      {/* Without space or weight of its own, which would part Persian letters that join. */}
      <mark className="rounded-tail bg-honey-tint text-honey-deep">{text.slice(start, end)}</mark>
      {text.slice(end)}
    </>
  )
}
