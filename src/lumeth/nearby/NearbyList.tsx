import { Users } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { Chip } from '#ui/controls/Chip.tsx'
import { useLoader } from '#ui/screen/use-loader.ts'
import { EmptyState } from '#ui/status/EmptyState.tsx'
import { Loaded } from '#ui/status/Loaded.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { Eyebrow, SectionTitle } from '#ui/text/StyledText.tsx'
import { isLumethNotListed, LumethUnavailableError } from '../api/errors.ts'
import { lumethApi } from '../api/lumeth-api.ts'
import { lumethKeys } from '../keys.ts'
import { formatDecimal } from '../rules/labels.ts'
import type { FamilyDoors } from './FamilyParts.tsx'
import { NearbyCardView } from './NearbyCardView.tsx'
import { groupCardsByBand } from './nearby-rules.ts'

interface NearbyListProps extends FamilyDoors {
  onNotOptedIn: () => void
  onNotListed: () => void
  onOpenHost: (parentUid: string) => void
}

export function NearbyList({ onNotOptedIn, onNotListed, ...doors }: NearbyListProps) {
  const { t, i18n } = useTranslation('lumeth')
  const failed = t('list.error')
  const [hostsOnly, setHostsOnly] = useState(false)
  const read = () => lumethApi.nearby(hostsOnly)
  const { data: result, ...loader } = useLoader(lumethKeys.nearby(hostsOnly), read, {
    bridged: true,
    notNewest: failed,
    onFailure(failure) {
      if (failure instanceof LumethUnavailableError) onNotOptedIn()
      else if (isLumethNotListed(failure)) onNotListed()
    },
  })
  const groups = groupCardsByBand(result?.cards ?? [])

  return (
    <div className="flex flex-col gap-3">
      <div className="qu-beside">
        <SectionTitle className="text-display">{t('list.title')}</SectionTitle>
        <Chip pressed={hostsOnly} onClick={() => setHostsOnly(!hostsOnly)}>
          {t('list.hostsOnly')}
        </Chip>
      </div>
      <Loaded {...loader} variant="card" loading={t('list.loading')} failed={failed} />
      {result?.widened && (
        <Notice>{t('list.widened', { km: formatDecimal(result.radiusKm, i18n.language) })}</Notice>
      )}
      {result && groups.length === 0 && <EmptyState icon={<Users />} title={t('list.empty')} />}
      {groups.map(({ band, cards }) => (
        <section key={band} className="flex flex-col gap-3">
          {groups.length > 1 && (
            <Eyebrow as="h3" className="mx-2 -mb-1 mt-1">
              {t(`card.band.${band}`)}
            </Eyebrow>
          )}
          {cards.map((card) => (
            <NearbyCardView key={card.personId} {...doors} card={card} />
          ))}
        </section>
      ))}
    </div>
  )
}
