import { useQuery } from '@tanstack/react-query'
import { Check } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { journeyApi } from '#account/child/journey-api.ts'
import type { Person } from '#account/child/records.ts'
import { AT_ONCE } from '#core/cache/at-once.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { featureFlags } from '#core/config/feature-flags.ts'
import { Chip } from '#ui/controls/Chip.tsx'
import { ScreenHeader } from '#ui/screen/ScreenHeader.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { ReadFailed, RetryNotice } from '#ui/status/ReadFailed.tsx'
import { Skeleton } from '#ui/status/Skeleton.tsx'
import { Renewed } from '../medication/MedicationParts.tsx'
import { FactsheetBody } from './FactsheetBody.tsx'
import type { FactsheetMode } from './factsheet-rules.ts'

const READS = { current: 'factsheet', preview: 'factsheetPreview' } as const

interface FactsheetScreenProps {
  person: Person
  onBack: () => void
  onAddInProfile: (sectionKey: string) => void
}

export function FactsheetScreen({ person, onBack, onAddInProfile }: FactsheetScreenProps) {
  const { t } = useTranslation('journey')
  const [mode, setMode] = useState<FactsheetMode>('current')
  const read = useQuery({
    ...AT_ONCE,
    // A sheet from an earlier opening may name a dose that has changed since.
    gcTime: 0,
    meta: { isCovered: true },
    // What is covered after a long absence must not come out by way of the other mode.
    placeholderData: (before, read) => (read?.state.dataUpdatedAt ? before : undefined),
    queryKey: queryKeys.journey[READS[mode]](person.id),
    queryFn: () => journeyApi[READS[mode]](person.id),
  })
  // The other mode's sheet bridges a switch, but does not come back for a second try.
  const sheet = read.isPlaceholderData && read.errorUpdateCount > 0 ? undefined : read.data

  return (
    <div className="flex flex-col gap-3">
      <ScreenHeader title={t('factsheet.title')} onBack={onBack} backLabel={t('profile.back')} />
      {featureFlags.lumeth() && (
        <fieldset aria-label={t('factsheet.modeLabel')} className="flex flex-wrap gap-x-2 gap-y-3">
          {(['current', 'preview'] as const).map((one) => (
            <Chip
              key={one}
              pressed={one === mode}
              icon={one === mode && <Check />}
              onClick={() => setMode(one)}
            >
              {t(`factsheet.mode.${one}`)}
            </Chip>
          ))}
        </fieldset>
      )}
      <Notice tone={mode === 'preview' ? 'sage' : 'info'}>
        {mode === 'preview' && <p className="font-semibold">{t('factsheet.previewNote')}</p>}
        <p>{t('factsheet.generated')}</p>
      </Notice>
      {sheet && read.isError && (
        <RetryNotice tone="warning" busy={read.isFetching} onRetry={read.refetch}>
          {t('factsheet.notRenewed')}
        </RetryNotice>
      )}
      {sheet && (
        <div
          aria-busy={read.isPlaceholderData}
          className="flex flex-col gap-3 transition-opacity duration-base aria-busy:opacity-50"
        >
          <Renewed read={read}>
            <FactsheetBody sheet={sheet} mode={mode} onAddInProfile={onAddInProfile} />
          </Renewed>
        </div>
      )}
      {!sheet &&
        (read.isError ? (
          <ReadFailed message={t('factsheet.error')} onRetry={read.refetch} />
        ) : (
          <Skeleton lines={6} aria-label={t('loading')} />
        ))}
    </div>
  )
}
