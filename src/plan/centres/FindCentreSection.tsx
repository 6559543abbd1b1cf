import { keepPreviousData, useQuery } from '@tanstack/react-query'
import { type ReactNode, useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { queryKeys } from '#core/cache/query-keys.ts'
import { Chip } from '#ui/controls/Chip.tsx'
import { SearchInput } from '#ui/controls/SearchInput.tsx'
import { Section } from '#ui/lists/Section.tsx'
import { useOpening } from '#ui/screen/use-opening.ts'
import { MutedText } from '#ui/text/StyledText.tsx'
import { ClinicCard } from './ClinicCard.tsx'
import { ClinicRequestSheet } from './ClinicRequestSheet.tsx'
import { clinicDirectoryApi } from './clinic-directory-api.ts'
import { EmptyCard, ReadState } from './Parts.tsx'
import { listingsQuery, PROFILE_READ, useClinicRelation } from './reads.ts'
import type { ClinicListing } from './records.ts'

const TYPING_PAUSE_MS = 300
const FILTERS = ['all', 'pending'] as const

const clinicProfilePath = (id: string) => `/settings/connections/clinics/${encodeURIComponent(id)}`

/** `children` stand below the centres, and come with them. */
export function FindCentreSection({ children }: { children: ReactNode }) {
  const { t } = useTranslation('connections', { keyPrefix: 'find' })
  const navigate = useNavigate()
  const [filter, setFilter] = useState<(typeof FILTERS)[number]>('all')
  const [search, setSearch] = useState('')
  const [toAsk, setToAsk] = useState<ClinicListing | null>(null)
  const relationOf = useClinicRelation()
  const read = useQuery({ ...listingsQuery(search), placeholderData: keepPreviousData })
  const listed = read.data ?? []
  const ids = listed.map(({ id }) => id)
  const profiles = useQuery({
    ...PROFILE_READ,
    queryKey: queryKeys.family.clinicProfiles(ids),
    queryFn: () => clinicDirectoryApi.profilesFor(ids),
    enabled: ids.length > 0,
    placeholderData: keepPreviousData,
  })
  // A profile makes its card higher.
  const { isOpen, opening } = useOpening(
    read.data ? ids.join() : null,
    { listed, profiles: profiles.data },
    !profiles.isFetching || ids.every((id) => profiles.data?.has(id)),
  )
  const isSettled = opening !== null || read.isError || read.isPaused
  const { isOpen: isBelowShown } = useOpening('below', null, isSettled)
  const found = (read.data && opening?.value.listed) ?? []
  const isAwaited = !opening || (!isOpen && found.length === 0)
  const shown = found.filter(({ id }) => filter === 'all' || relationOf(id) === 'requested')

  return (
    <>
      <Section title={t('title')}>
        <MutedText className="mx-2">{t('body')}</MutedText>
        <div
          role="radiogroup"
          aria-label={t('filterLabel')}
          className="flex flex-wrap gap-x-2 gap-y-3 py-1.5"
        >
          {FILTERS.map((one) => (
            <Chip key={one} role="radio" pressed={one === filter} onClick={() => setFilter(one)}>
              {t(`filter.${one}`)}
            </Chip>
          ))}
        </div>
        <SearchField
          isSearching={(read.isPlaceholderData && read.isFetching) || (opening !== null && !isOpen)}
          onSearch={setSearch}
        />
        <ReadState read={read} awaitsMore={isAwaited} error={t('error')} lines={3} />
        {read.isSuccess && !isAwaited && found.length === 0 && (
          <EmptyCard>
            <p className="font-bold">{t(search ? 'empty' : 'none')}</p>
            <p>{t('emptyHint')}</p>
          </EmptyCard>
        )}
        {found.length > 0 && shown.length === 0 && <EmptyCard>{t('pendingEmpty')}</EmptyCard>}
        {shown.map((clinic) => (
          <ClinicCard
            key={clinic.id}
            clinic={clinic}
            profile={opening?.value.profiles?.get(clinic.id)}
            relation={relationOf(clinic.id)}
            isAsking={toAsk?.id === clinic.id}
            onView={() => void navigate(clinicProfilePath(clinic.id))}
            onAsk={() => setToAsk(clinic)}
          />
        ))}
        {toAsk && (
          <ClinicRequestSheet
            clinic={toAsk}
            onClose={() => setToAsk(null)}
            onSent={() => setToAsk((now) => (now === toAsk ? null : now))}
          />
        )}
      </Section>
      <div className={isBelowShown ? 'contents' : 'hidden'}>{children}</div>
    </>
  )
}

/** Keeps what is typed to itself: a key does not draw every centre again. */
function SearchField(props: { isSearching: boolean; onSearch(text: string): void }) {
  const { isSearching, onSearch } = props
  const { t } = useTranslation('connections', { keyPrefix: 'find' })
  const [typed, setTyped] = useState('')
  useEffect(() => {
    const timer = setTimeout(() => onSearch(typed.trim()), TYPING_PAUSE_MS)
    return () => clearTimeout(timer)
  }, [typed, onSearch])
  return (
    <SearchInput
      aria-label={t('placeholder')}
      placeholder={t('placeholder')}
      maxLength={80}
      className="mb-1"
      isSearching={isSearching}
      value={typed}
      onChange={setTyped}
    />
  )
}
