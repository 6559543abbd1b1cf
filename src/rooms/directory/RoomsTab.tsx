import { useQuery } from '@tanstack/react-query'
import { Check, Search, Users } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { isolated } from '#lib/direction-overrides.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Chip } from '#ui/controls/Chip.tsx'
import { SearchInput } from '#ui/controls/SearchInput.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { RowsInSight } from '#ui/lists/RowsInSight.tsx'
import { Section } from '#ui/lists/Section.tsx'
import { useOpening } from '#ui/screen/use-opening.ts'
import { EmptyState } from '#ui/status/EmptyState.tsx'
import { LoadFailedPanel } from '#ui/status/LoadFailedPanel.tsx'
import { Skeleton } from '#ui/status/Skeleton.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { ROOMS_QUERY_KEYS } from '../api/keys.ts'
import type { RoomSummary } from '../api/records.ts'
import { roomsApi } from '../api/rooms-api.ts'
import { roomCategoryLabel } from '../rules/labels.ts'
import { categoriesOf, matchingRooms, NO_FILTER, type RoomFilter } from './finding.ts'
import { RoomCard, RoomRow } from './RoomRows.tsx'

interface FilterProps {
  filter: RoomFilter
  onFilter: (filter: RoomFilter) => void
}

export function RoomsTab({ filter, onFilter }: FilterProps) {
  const { t } = useTranslation('rooms')
  const { t: common } = useTranslation()
  const list = useQuery({ queryKey: ROOMS_QUERY_KEYS.list, queryFn: () => roomsApi.list() })
  const invitations = useQuery({
    queryKey: ROOMS_QUERY_KEYS.invitations,
    queryFn: roomsApi.invitations,
  })
  const { isOpen, opening } = useOpening(
    list.data ? 'rooms' : null,
    invitations.isSuccess,
    !invitations.isLoading,
  )
  const isAwaited = list.isLoading || (list.data && !isOpen)
  return (
    <>
      <SearchInput
        aria-label={t('home.searchPlaceholder')}
        placeholder={t('home.searchPlaceholder')}
        value={filter.search}
        onChange={(search) => onFilter({ ...filter, search })}
        className="flex-none"
      />
      {isAwaited && <Skeleton variant="row" lines={4} aria-label={common('states.loading')} />}
      {!list.isLoading && !list.data && (
        <LoadFailedPanel
          role="alert"
          description={t('directory.loadError')}
          onRetry={() => {
            void list.refetch()
            if (!invitations.data) void invitations.refetch()
          }}
        />
      )}
      {list.data && isOpen && (
        <Rooms
          rooms={list.data}
          invitations={(opening?.value && invitations.data) || []}
          filter={filter}
          onFilter={onFilter}
        />
      )}
    </>
  )
}

interface RoomsProps extends FilterProps {
  rooms: readonly RoomSummary[]
}

function Rooms({ invitations, ...props }: RoomsProps & { invitations: readonly RoomSummary[] }) {
  const { rooms, filter, onFilter } = props
  const { t } = useTranslation('rooms')
  const isSearching = filter.search.trim() !== ''
  const { joined, toDiscover } = matchingRooms(rooms, filter)
  // The list may have heard of an answer before the invitations do.
  const unanswered = invitations.filter(
    ({ roomId }) => !rooms.some((one) => one.isMember && one.roomId === roomId),
  )
  return (
    <>
      {!isSearching && unanswered.length > 0 && (
        <Section title={t('home.secInvitations')}>
          <ListGroup className="border-honey-border bg-honey-wash">
            {unanswered.map((room) => (
              <RoomRow key={room.roomId} room={room} isInvitation />
            ))}
          </ListGroup>
        </Section>
      )}
      {(!isSearching || joined.length > 0) && (
        <Section title={t('home.secYourRooms')}>
          {joined.length > 0 ? (
            <ListGroup>
              <RowsInSight rows={joined} rowPx={72}>
                {(room) => <RoomRow key={room.roomId} room={room} />}
              </RowsInSight>
            </ListGroup>
          ) : (
            <MutedText className="rounded-card border border-dashed border-input-border px-4 py-3.5">
              {t('home.emptyJoined')}
            </MutedText>
          )}
        </Section>
      )}
      {!isSearching && <CategoryChips {...props} />}
      <Section title={t(isSearching ? 'home.secResults' : 'home.secDiscover')}>
        <RowsInSight key={`${filter.category}/${filter.search}`} rows={toDiscover} rowPx={120}>
          {(room) => <RoomCard key={room.roomId} room={room} />}
        </RowsInSight>
        {toDiscover.length === 0 && <NothingToDiscover filter={filter} onFilter={onFilter} />}
      </Section>
    </>
  )
}

function CategoryChips({ rooms, filter, onFilter }: RoomsProps) {
  const { t, i18n } = useTranslation('rooms')
  const categories = categoriesOf(rooms, (key) => roomCategoryLabel(key, t), i18n.language)
  if (categories.length === 0) return null
  return (
    <fieldset aria-label={t('home.catAll')} className="-mx-gutter -my-1.5 min-w-0">
      <div className="flex gap-2 overflow-x-auto px-gutter py-1.5 md:flex-wrap">
        {[{ key: '', label: t('home.catAll') }, ...categories].map(({ key, label }) => (
          <Chip
            key={key}
            className="flex-none"
            pressed={key === filter.category}
            icon={key === filter.category && <Check />}
            onClick={() => onFilter({ ...filter, category: key })}
          >
            {label}
          </Chip>
        ))}
      </div>
    </fieldset>
  )
}

function NothingToDiscover({ filter, onFilter }: FilterProps) {
  const { t } = useTranslation('rooms')
  const query = filter.search.trim()
  return (
    <Card padded={false} className="[overflow-wrap:anywhere]">
      {query || filter.category ? (
        <EmptyState
          icon={<Search />}
          title={
            query ? t('home.noResults', { query: isolated(query) }) : t('directory.noMatchTitle')
          }
          body={t('home.noResultsHint')}
          action={
            <AppButton onClick={() => onFilter(NO_FILTER)}>{t('home.clearSearch')}</AppButton>
          }
        />
      ) : (
        <EmptyState
          icon={<Users />}
          title={t('directory.emptyTitle')}
          body={t('directory.emptyHint')}
        />
      )}
    </Card>
  )
}
