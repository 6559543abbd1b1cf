/*
 * Draws the practitioner's list of assistant threads behind the consent gate. Three queries are
 * merged into one list, whose order is held steady while the page is open; the search filters that
 * steady list just before it is drawn. Threads and clients are both needed before anything shows,
 * while the ended connections may arrive later or fail. The scroll offset is kept outside the
 * components, so that coming back from a thread restores it.
 */
import { useQuery } from '@tanstack/react-query'
import { Users } from 'lucide-react'
import { memo, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { relativeDayLabel } from '#chat/list/row-text.ts'
import { PRACTITIONER_CHAT } from '#core/navigation/tabs.ts'
import { joinPathId } from '#lib/path-segment.ts'
import { NameFace } from '#ui/avatar/NameFace.tsx'
import { BrandRoundMark } from '#ui/brand/BrandRoundMark.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { SearchInput } from '#ui/controls/SearchInput.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { PullToRefresh } from '#ui/screen/PullToRefresh.tsx'
import { useScreenHeader } from '#ui/screen/screen-header.ts'
import { EmptyState } from '#ui/status/EmptyState.tsx'
import { useNotNewest } from '#ui/status/NotNewest.tsx'
import { ReadFailed } from '#ui/status/ReadFailed.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import { useToday } from '#ui/time/use-today.ts'
import { useNewOpening } from '../clients/use-places.ts'
import { AssistantConsentGate } from './AssistantConsentGate.tsx'
import { AssistantFrame, ThreadRowsSkeleton } from './AssistantFrame.tsx'
import { clientsRead, endedRead, threadsRead } from './reads.ts'
import { GENERAL_THREAD_KEY } from './records.ts'
import { threadListScroll } from './thread-list-scroll.ts'
import {
  type AssistantThreadEntry,
  type AssistantThreadList,
  buildAssistantThreadList,
  filterAssistantThreadList,
  keepThreadPlaces,
} from './threads.ts'

const SEARCH_MAX = 80
/**
 * The highest number a badge spells out: 99 stays 99, and 100 becomes 99+.
 */
const MOST_COUNTED = 99

const useListText = () => useTranslation('skills', { keyPrefix: 'practitioner.assistant.list' })

/**
 * The header is set outside the gate, so the title also stands above the consent screen and the
 * loading state.
 */
export function PractitionerAssistantListPage() {
  const { t } = useTranslation(['common', 'skills'])
  useScreenHeader({
    title: t('nav.tabs.chat'),
    subtitle: t('skills:practitioner.assistant.subtitle'),
  })
  return (
    <AssistantConsentGate>
      <ThreadList />
    </AssistantConsentGate>
  )
}

/** The list in the order that it was opened with; a newer order waits for the next opening. */
function useSteadyPlaces(list: AssistantThreadList | undefined): AssistantThreadList | undefined {
  // Keeps the built list it came from (answer) beside the arranged one (shown), so that a new
  // answer can be told from a repeated render.
  const [opening, setOpening] = useState<{ answer: unknown; shown: AssistantThreadList }>()
  // Forgetting the old places lets the next pass take the list in its own order.
  useNewOpening(() => setOpening(undefined))
  // Sets state during render, which React allows when a condition ends it: the pass is thrown away
  // and run again before anything is painted. The test is by identity, so the caller must pass a
  // memoised list; a fresh object on each render would loop for ever.
  if (list && opening?.answer !== list) {
    setOpening({ answer: list, shown: opening ? keepThreadPlaces(opening.shown, list) : list })
  }
  // If list becomes undefined later, the last arranged one is still returned.
  return opening?.shown
}

function ThreadList() {
  const { t } = useListText()
  const { t: common } = useTranslation()
  const { t: skills } = useTranslation('skills')
  const [query, setQuery] = useState('')
  const threads = useQuery(threadsRead)
  const clients = useQuery(clientsRead)
  const ended = useQuery(endedRead)
  // A missing ended read counts as an empty list, so the page does not wait for it. When it
  // arrives, the memo builds a new list and the places are merged again.
  const list = useSteadyPlaces(
    useMemo(
      () =>
        threads.data &&
        clients.data &&
        buildAssistantThreadList(threads.data, clients.data, ended.data ?? []),
      [threads.data, clients.data, ended.data],
    ),
  )
  // The ended read is left out on purpose of the result: its failure alone shows no error. A read
  // that is being tried again does not count as failed, so the skeleton returns during a retry.
  const hasFailed = [threads, clients].some((read) => read.isError && !read.isFetching)
  useNotNewest(threads.isRefetchError || clients.isRefetchError)
  // Asks for all three again, since the ended read may have failed without a word.
  function retry(): void {
    for (const read of [threads, clients, ended]) void read.refetch()
  }

  const frame = useRef<HTMLElement>(null)
  const isReady = list !== undefined
  // Restores the offset before the browser paints, so the list does not jump. It waits for the
  // rows, because a scrollTop beyond the content's height is cut down to what fits. The dependency
  // is the boolean, not the list, so a refetch does not pull the reader back.
  useLayoutEffect(() => {
    if (isReady && frame.current) frame.current.scrollTop = threadListScroll.get(PRACTITIONER_CHAT)
  }, [isReady])

  return (
    <AssistantFrame
      ref={frame}
      onScroll={(event) => threadListScroll.set(PRACTITIONER_CHAT, event.currentTarget.scrollTop)}
    >
      <PullToRefresh className="flex flex-col gap-3">
        <SearchInput
          role="searchbox"
          inputMode="search"
          maxLength={SEARCH_MAX}
          placeholder={t('search')}
          aria-label={t('search')}
          clearLabel={common('actions.clearSearch')}
          value={query}
          onChange={setQuery}
        />
        {hasFailed && !list && <ReadFailed message={skills('growth.error')} onRetry={retry} />}
        {!hasFailed && !list && <ThreadRowsSkeleton rows={3} />}
        {list && (
          <Threads
            list={filterAssistantThreadList(list, query)}
            isSearching={query.trim() !== ''}
          />
        )}
      </PullToRefresh>
    </AssistantFrame>
  )
}

function Threads({ list, isSearching }: { list: AssistantThreadList; isSearching: boolean }) {
  const { t, i18n } = useListText()
  const { t: common } = useTranslation()
  useToday()
  const { general, active, ended } = list
  // The label is made here and passed down as a string, so a memoised row is drawn again when its
  // wording changes, for instance after midnight, though its entry is the same.
  const timeOf = ({ at }: AssistantThreadEntry) =>
    relativeDayLabel(at, i18n.language, common('states.yesterday'))
  const rows = (entries: AssistantThreadEntry[]) =>
    entries.map((entry) => <ThreadRow key={entry.id} entry={entry} time={timeOf(entry)} />)
  // The general thread does not count: its row is drawn in either case, and the notice below it
  // tells a search without matches from having no clients at all.
  const hasNobody = active.length === 0 && ended.length === 0
  return (
    <>
      <ListGroup variant="list">{rows([general, ...active])}</ListGroup>
      {hasNobody && isSearching && (
        <p role="status" className="py-6 text-center text-text-muted">
          {t('noMatch')}
        </p>
      )}
      {hasNobody && !isSearching && (
        <EmptyState icon={<Users />} title={t('emptyTitle')} body={t('emptyBody')} />
      )}
      {ended.length > 0 && (
        <ListGroup variant="list" caption={t('endedSection')} className="mt-3">
          {rows(ended)}
        </ListGroup>
      )}
    </>
  )
}

interface ThreadRowProps {
  entry: AssistantThreadEntry
  time: string
}

/**
 * Memoised on entry and time, so typing in the search redraws only rows whose entry object has
 * changed.
 */
const ThreadRow = memo(function ThreadRow({ entry, time }: ThreadRowProps) {
  const { t, i18n } = useListText()
  const { t: common } = useTranslation()
  const navigate = useNavigate()
  const { id, preview, unread, ended } = entry
  const isGeneral = id === GENERAL_THREAD_KEY
  const name = isGeneral ? common('brand.name') : (entry.name ?? t('formerClient'))
  // Stands in for a missing or empty preview. The general thread is tested first, so it gets its
  // own caption whatever its ended flag says.
  const standIn = isGeneral ? 'generalCaption' : ended ? 'endedCaption' : 'noThread'
  const count = localizeDigits(unread > MOST_COUNTED ? `${MOST_COUNTED}+` : unread, i18n.language)
  return (
    <ListRow
      chevron={false}
      className="min-h-[4.25rem]"
      leading={
        isGeneral ? (
          <BrandRoundMark className="block text-[40px]" />
        ) : (
          <NameFace name={name} letters={1} tone={ended ? 'neutral' : 'sage'} className="grid" />
        )
      }
      title={<bdi>{name}</bdi>}
      caption={
        preview ? (
          <span
            dir="auto"
            className={`block truncate ltr:text-left rtl:text-right ${unread > 0 ? 'font-bold text-text' : 'text-text-secondary'}`}
          >
            {preview}
          </span>
        ) : (
          <span className="whitespace-normal">{t(standIn)}</span>
        )
      }
      trailing={
        <span className="flex flex-col items-end gap-1 text-micro">
          <bdi>{time}</bdi>
          {unread > 0 && (
            <Badge
              role="img"
              aria-label={t('unread', { n: count })}
              className="bg-honey px-1.5 text-brand"
            >
              {count}
            </Badge>
          )}
        </span>
      }
      onClick={() =>
        void navigate(joinPathId(PRACTITIONER_CHAT, id), { state: { fromList: true } })
      }
    />
  )
})
