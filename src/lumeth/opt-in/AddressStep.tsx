import { Check } from 'lucide-react'
import { useMemo, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { SearchInput } from '#ui/controls/SearchInput.tsx'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#ui/controls/Tabs.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { ScreenHeader } from '#ui/screen/ScreenHeader.tsx'
import { type LoadState, useLoader } from '#ui/screen/use-loader.ts'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { ReadFailed } from '#ui/status/ReadFailed.tsx'
import { Skeleton } from '#ui/status/Skeleton.tsx'
import { MutedText, SecondaryText } from '#ui/text/StyledText.tsx'
import { toast } from '#ui/toast.ts'
import { useWrite } from '#ui/use-write.ts'
import { lumethApi } from '../api/lumeth-api.ts'
import type { LumethOptIn, MapPoint, Neighbourhood } from '../api/records.ts'
import { lumethKeys } from '../keys.ts'
import { AddressError, neighbourhoodSearch, saveAddress } from './address.ts'

interface AddressStepProps {
  personId: string
  /** The family has joined already, and has moved. */
  change?: boolean
  onDone: (optIn: LumethOptIn) => void
  onBack?: () => void
}

const isUnsure = (failure: unknown) => failure instanceof AddressError && failure.isUnsure

export function AddressStep({ personId, change = false, onDone, onBack }: AddressStepProps) {
  const { t } = useTranslation('lumeth')
  const { t: common } = useTranslation()
  const list = useLoader(lumethKeys.neighbourhoods, () => lumethApi.neighbourhoods(), {
    once: true,
  })
  const [method, setMethod] = useState('neighbourhood')
  const [typed, setTyped] = useState('')
  const [neighbourhoodKey, setNeighbourhoodKey] = useState<string | null>(null)
  const [point, setPoint] = useState<MapPoint | null>(null)
  const { write, problem, failure, isRunning } = useWrite<LumethOptIn>(`address ${personId}`, {
    says: (failure) => (isUnsure(failure) ? common('write.unsure') : t('address.failed')),
    onSaved({ result, isWanted }) {
      if (isWanted) onDone(result)
      else toast.success(t(change ? 'address.changed' : 'address.turnedOn'))
    },
  })
  const location = method === 'map' ? point : neighbourhoodKey && { neighbourhoodKey }

  // There is no `find`: `saveAddress` itself finds out what became of it, and leaves no half of it behind.
  const save = () =>
    location &&
    write({
      carries: location,
      second: 'nothing',
      send: () => saveAddress(personId, location, change),
    })

  return (
    <div className="flex flex-col gap-3 [&>header]:-mx-gutter">
      <ScreenHeader
        title={t(change ? 'address.changeTitle' : 'address.title')}
        onBack={onBack}
        backLabel={t('care.back')}
      />
      <SecondaryText>{t('address.why')}</SecondaryText>
      <Tabs value={method} onValueChange={setMethod} className="gap-3">
        <TabsList
          aria-label={t('address.methodLabel')}
          className="h-auto min-h-9 w-full [&>*]:flex-auto [&>*]:whitespace-normal [&>*]:px-2"
        >
          <TabsTrigger value="neighbourhood">{t('address.byNeighbourhood')}</TabsTrigger>
          <TabsTrigger value="map">{t('address.byMap')}</TabsTrigger>
        </TabsList>
        <TabsContent value="neighbourhood" tabIndex={undefined} className="space-y-2">
          <SearchInput
            aria-label={t('address.search')}
            placeholder={t('address.searchPh')}
            value={typed}
            onChange={setTyped}
          />
          <MutedText className="px-1">{t('address.cityNote')}</MutedText>
          <Neighbourhoods
            list={list.state}
            typed={typed}
            chosen={neighbourhoodKey}
            onChoose={setNeighbourhoodKey}
            onRetry={list.reload}
          />
        </TabsContent>
        <TabsContent value="map" tabIndex={undefined}>
          <MapWhenLoaded start={point} onChange={setPoint} />
        </TabsContent>
      </Tabs>
      <ProblemNotice isUnsure={isUnsure(failure)}>{problem}</ProblemNotice>
      <AppButton variant="primary" size="lg" busy={isRunning} disabled={!location} onClick={save}>
        {isRunning ? t('address.saving') : t(change ? 'address.saveChange' : 'address.save')}
      </AppButton>
    </div>
  )
}

interface NeighbourhoodsProps {
  list: LoadState<Neighbourhood[]>
  typed: string
  chosen: string | null
  onChoose: (key: string) => void
  onRetry: () => void
}

function Neighbourhoods({ list, typed, chosen, onChoose, onRetry }: NeighbourhoodsProps) {
  const { t } = useTranslation('lumeth')
  const search = useMemo(
    () => neighbourhoodSearch(list.status === 'ready' ? list.data : []),
    [list],
  )
  if (list.status === 'error')
    return <ReadFailed message={t('address.listFailed')} onRetry={onRetry} />
  if (list.status === 'loading') return <Skeleton lines={4} aria-label={t('list.loading')} />
  const found = search(typed)
  if (found.length === 0) {
    return (
      <SecondaryText role="status" className="px-1 py-3">
        {t('address.noMatch')}
      </SecondaryText>
    )
  }
  return (
    <ListGroup className="max-h-[15.5rem] overflow-y-auto">
      {found.map(({ key, name }) => (
        <ListRow
          key={key}
          title={<bdi>{name}</bdi>}
          aria-pressed={key === chosen}
          chevron={false}
          trailing={
            key === chosen && <Check aria-hidden="true" size={20} className="text-sage-text" />
          }
          className={key === chosen ? 'min-h-tap bg-sage-tint hover:bg-sage-tint' : 'min-h-tap'}
          onClick={() => onChoose(key)}
        />
      ))}
    </ListGroup>
  )
}

/** Whoever picks a neighbourhood never fetches the map's library. */
function MapWhenLoaded(props: {
  start: MapPoint | null
  onChange: (point: MapPoint | null) => void
}) {
  const { t } = useTranslation('lumeth')
  const { state } = useLoader(lumethKeys.map, () => import('./MapPin.tsx'), { once: true })
  if (state.status === 'loading') return <Skeleton aria-label={t('address.mapLoading')} />
  if (state.status === 'error') return <ReadFailed message={t('address.mapFailed')} />
  return <state.data.MapPin {...props} />
}
