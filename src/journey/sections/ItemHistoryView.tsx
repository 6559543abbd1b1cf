import { useQuery } from '@tanstack/react-query'
import { useEffect, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { journeyApi } from '#account/child/journey-api.ts'
import type { ItemHistory, OverviewSection, ProfileItem } from '#account/child/records.ts'
import { AT_ONCE } from '#core/cache/at-once.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { Badge } from '#ui/controls/Badge.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { useOverlayCloser } from '#ui/overlays/use-overlay-closer.ts'
import { ScreenHeader } from '#ui/screen/ScreenHeader.tsx'
import { ReadFailed } from '#ui/status/ReadFailed.tsx'
import { Skeleton } from '#ui/status/Skeleton.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { WrittenText } from '#ui/text/WrittenText.tsx'
import { formatDays } from '#ui/time/format.ts'
import { useProfileNames } from '../profile-names.ts'
import { labelIsDerived } from './item-label.ts'

interface ItemHistoryViewProps {
  item: ProfileItem
  section: OverviewSection
  onBack: () => void
}

export function ItemHistoryView({ item, section, onBack }: ItemHistoryViewProps) {
  const { t } = useTranslation('journey')
  const { sectionTitle } = useProfileNames()
  const { data, isError, refetch } = useQuery({
    ...AT_ONCE,
    gcTime: 0,
    queryKey: queryKeys.journey.history(item.id),
    queryFn: () => journeyApi.itemHistory(item.id),
  })
  const top = useRef<HTMLDivElement>(null)
  useEffect(() => top.current?.focus(), [])
  // This view has no address of its own: a step back through the history would leave the section.
  useOverlayCloser(true, onBack)

  return (
    <div ref={top} tabIndex={-1} className="flex flex-col gap-3 outline-none">
      <ScreenHeader
        title={labelIsDerived(item) ? sectionTitle(section) : <bdi>{item.label}</bdi>}
        subtitle={t('profile.history')}
        onBack={onBack}
        backLabel={t('profile.back')}
      />
      {data && <Versions {...data} />}
      {!data &&
        (isError ? (
          <ReadFailed message={t('profile.error')} onRetry={refetch} />
        ) : (
          <Skeleton variant="row" aria-label={t('loading')} />
        ))}
    </div>
  )
}

function Versions({ current, previous }: ItemHistory) {
  const { t, i18n } = useTranslation('journey')
  function datesOf({ effectiveFrom, effectiveTo }: ItemHistory['previous'][number]) {
    const days = formatDays(effectiveFrom, effectiveTo, i18n.language)
    return days.from === days.to ? days.from : t('profile.historyRange', days)
  }
  return (
    <>
      <Card padded={false}>
        <ol className="divide-y divide-hairline [&>li]:px-4 [&>li]:py-3">
          <li>
            <Badge tone="sage" className="mb-1">
              {t('profile.historyCurrent')}
            </Badge>
            <WrittenText>{current.value}</WrittenText>
          </li>
          {previous.map((entry, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: earlier wordings have no id, and no state.
            <li key={index}>
              <WrittenText className="text-text-secondary">{entry.value}</WrittenText>
              <MutedText>{datesOf(entry)}</MutedText>
            </li>
          ))}
        </ol>
      </Card>
      {previous.length === 0 && <MutedText className="mx-2">{t('profile.historyNone')}</MutedText>}
    </>
  )
}
