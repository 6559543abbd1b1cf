import { Check } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { SearchInput } from '#ui/controls/SearchInput.tsx'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#ui/controls/Tabs.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { ScreenHeader } from '#ui/screen/ScreenHeader.tsx'
import { type Reading, useLoader } from '#ui/screen/use-loader.ts'
import { Loaded } from '#ui/status/Loaded.tsx'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { MutedText, SecondaryText } from '#ui/text/StyledText.tsx'
import { useWrite } from '#ui/use-write.ts'
import { lumethApi } from '../api/lumeth-api.ts'
import type { LumethOptIn, MapPoint, Neighbourhood } from '../api/records.ts'
import { lumethKeys } from '../keys.ts'
import { addresses } from './address.ts'
import { neighbourhoodsMatching } from './neighbourhood-search.ts'

interface AddressStepProps {
  personId: string
  /** The family has joined already, and has moved. */
  change?: boolean
  /** Null where it could not be read. */
  onDone: (optIn: LumethOptIn | null) => void
  onBack?: () => void
}

export function AddressStep({ personId, change = false, onDone, onBack }: AddressStepProps) {
  const { t } = useTranslation('lumeth')
  const list = useLoader(lumethKeys.neighbourhoods, () => lumethApi.neighbourhoods(), {
    once: true,
  })
  const [method, setMethod] = useState('neighbourhood')
  const [typed, setTyped] = useState('')
  const [neighbourhoodKey, setNeighbourhoodKey] = useState<string | null>(null)
  const [point, setPoint] = useState<MapPoint | null>(null)
  const place = method === 'map' ? point : neighbourhoodKey && { neighbourhoodKey }
  const words = place ? { isOn: true, place } : undefined
  // Turning peer care off never waits for a family that is moving.
  const subject = `${change ? 'address' : 'lumeth'} ${personId}`
  const { write, problem, isUnsure, isBusy } = useWrite<LumethOptIn | null, typeof words>(subject, {
    about: t(change ? 'address.changeTitle' : 'area.lumeth'),
    failed: t('address.failed'),
    onSaved: ({ result, isWanted }) => isWanted && onDone(result),
    holds: () => words,
  })

  const save = () =>
    place &&
    write({
      carries: words,
      second: 'nothing',
      send: () => addresses.save(personId, place, !change),
      // Where a family lives cannot be read back.
      find: change ? undefined : () => addresses.findJoined(personId),
      done(optIn) {
        // Where something is still missing, the next step says so. Who has withdrawn hears nothing of it.
        if (optIn && (!optIn.enabled || optIn.missing.length > 0)) return ''
        return t(change ? 'address.changed' : 'address.turnedOn')
      },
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
            list={list}
            typed={typed}
            chosen={neighbourhoodKey}
            onChoose={setNeighbourhoodKey}
          />
        </TabsContent>
        <TabsContent value="map" tabIndex={undefined}>
          <MapWhenLoaded start={point} onChange={setPoint} />
        </TabsContent>
      </Tabs>
      <ProblemNotice isUnsure={isUnsure}>{problem}</ProblemNotice>
      <AppButton variant="primary" size="lg" busy={isBusy} disabled={!place} onClick={save}>
        {isBusy ? t('address.saving') : t(change ? 'address.saveChange' : 'address.save')}
      </AppButton>
    </div>
  )
}

interface NeighbourhoodsProps {
  list: Reading<Neighbourhood[]>
  typed: string
  chosen: string | null
  onChoose: (key: string) => void
}

function Neighbourhoods({ list, typed, chosen, onChoose }: NeighbourhoodsProps) {
  const { t } = useTranslation('lumeth')
  if (list.state.status !== 'ready')
    return (
      <Loaded {...list} lines={4} loading={t('list.loading')} failed={t('address.listFailed')} />
    )
  const found = neighbourhoodsMatching(list.state.data, typed)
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
  return (
    <Loaded state={state} loading={t('address.mapLoading')} failed={t('address.mapFailed')}>
      {({ MapPin }) => <MapPin {...props} />}
    </Loaded>
  )
}
