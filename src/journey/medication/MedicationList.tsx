import { useQuery, useQueryClient } from '@tanstack/react-query'
import { ChevronDown, Pill, Plus } from 'lucide-react'
import { useEffect, useId, useMemo, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { MedicationsPresentError } from '#account/child/errors.ts'
import { ownJourneyApi } from '#account/child/journey-api.ts'
import type { Medication, Person } from '#account/child/records.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { AppButton, type AppButtonProps } from '#ui/controls/AppButton.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { EmptyState } from '#ui/status/EmptyState.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { RetryNotice } from '#ui/status/ReadFailed.tsx'
import { Skeleton } from '#ui/status/Skeleton.tsx'
import { Eyebrow, MutedText } from '#ui/text/StyledText.tsx'
import { formatDayMonth, localizeDigits } from '#ui/time/format.ts'
import { useWrite } from '#ui/use-write.ts'
import { AddMedicationFlow } from './AddMedicationFlow.tsx'
import { medicationLabel } from './dose-rules.ts'
import { MedicationDetail } from './MedicationDetail.tsx'
import {
  DoseAmount,
  MedicationNameLine,
  MedicationStateBadge,
  ScheduleTimes,
} from './MedicationParts.tsx'
import { DoubtNotice, MedicationScreen, NotRenewedNotice } from './MedicationScreen.tsx'
import { createMedicationRecords, type Held } from './medication-records.ts'
import { recordedTwice } from './medication-rules.ts'
import { forgetStopped } from './unsent-medicines.ts'
import { useNewMedicine } from './use-new-medicine.ts'

interface MedicationListProps {
  person: Person
  onBack: () => void
}

/** The medication section: the list, and in its place one medicine or the adding of one. */
export function MedicationList({ person, onBack }: MedicationListProps) {
  const { t, i18n } = useTranslation('journey')
  const cache = useQueryClient()
  const records = useMemo(
    () => createMedicationRecords(ownJourneyApi(), cache, person.id),
    [cache, person.id],
  )
  const list = useQuery(records.reads.list)
  const status = useQuery(records.reads.status)
  const [open, setOpen] = useState<Medication | 'new' | null>(null)
  const adding = useNewMedicine(person.id, records, open === 'new')
  const takingNone = useWrite<unknown, boolean>(`no medicine ${person.id}`, {
    failed: (failure) =>
      t(
        failure instanceof MedicationsPresentError
          ? 'medication.none.present'
          : 'medication.actionFailed',
      ),
  })
  const [showsStopped, setShowsStopped] = useState(false)
  const rows = list.data?.rows
  useEffect(() => {
    if (rows && !open) forgetStopped(rows)
  }, [rows, open])
  const twice = rows && recordedTwice(rows)

  const reload = () => Promise.all([list.refetch(), status.refetch()])

  function show(next: typeof open) {
    takingNone.discard()
    setOpen(next)
    if (!next) void reload()
  }

  if (open === 'new') {
    return (
      <AddMedicationFlow
        person={person}
        adding={adding}
        twice={twice}
        onBack={() => {
          adding.close()
          show(null)
        }}
      />
    )
  }
  if (open) {
    const medication = rows?.find(({ id }) => id === open.id) ?? open
    return <MedicationDetail records={records} medication={medication} onBack={() => show(null)} />
  }

  const header = { title: t('medication.title'), onBack, isInside: false }
  const takesSome = rows?.some(({ state }) => state !== 'stopped')
  if (!rows || (!takesSome && status.isPending && !status.isFetched)) {
    return (
      <MedicationScreen {...header}>
        {!rows && list.isError ? (
          <RetryNotice onRetry={reload}>{t('medication.error')}</RetryNotice>
        ) : (
          <Skeleton lines={4} variant="row" aria-label={t('loading')} />
        )}
      </MedicationScreen>
    )
  }

  // List and status are read apart, and the older answer must not deny a medicine that is listed.
  const isDeclared = status.data?.takesMedication === false && !takesSome
  const declaredAt = status.data?.declaredAt
  const inDoubt = list.data?.inDoubt || status.data?.inDoubt || rows.some((row) => row.inDoubt)
  const busy = takingNone.isStill
  const setTakesNone = (takesNone: boolean) => takingNone.write(records.setTakesNone(takesNone))
  // While a medicine may be missing from the list, adding it again would record it twice.
  const isWhole = !list.data?.inDoubt
  const add = { disabled: busy, busy: adding.isSending, onClick: () => show('new') }
  const buttons = isWhole && (
    <div className="grid gap-2">
      <AddButton {...add} variant="primary" size="lg">
        <Plus aria-hidden="true" size={20} />
      </AddButton>
      {!takesSome && (
        <AppButton size="lg" busy={busy} onClick={() => setTakesNone(true)}>
          {t('medication.none.declare')}
        </AppButton>
      )}
    </div>
  )

  return (
    <MedicationScreen {...header} list={list}>
      {inDoubt && !list.isError && (
        <DoubtNotice checking={list.isFetching || status.isFetching} onCheck={reload} />
      )}
      <NotRenewedNotice list={list} />
      {adding.late && (
        <Notice role="status">
          {t('medication.arrivedLate', { name: isolated(adding.late.name) })}
        </Notice>
      )}
      <ProblemNotice isUnsure={takingNone.isUnsure}>{takingNone.problem}</ProblemNotice>
      {adding.name && adding.problem && (
        <ProblemNotice isUnsure>{`${isolated(adding.name)}: ${adding.problem}`}</ProblemNotice>
      )}
      {twice && (
        <ProblemNotice tone="warning">
          {t('medication.twice', { name: isolated(medicationLabel(twice)) })}
        </ProblemNotice>
      )}
      {isDeclared && (
        <Card tone="sage">
          <h2 className="font-bold text-sage-text">{t('medication.none.title')}</h2>
          {declaredAt && (
            <MutedText>
              {t('medication.none.since', { date: formatDayMonth(declaredAt, i18n.language) })}
            </MutedText>
          )}
          <div className="mt-3 flex flex-wrap gap-2">
            <AddButton {...add} />
            <AppButton variant="text" busy={busy} onClick={() => setTakesNone(false)}>
              {t('medication.none.clear')}
            </AppButton>
          </div>
        </Card>
      )}
      {rows.length === 0 && !isDeclared && isWhole && (
        <Card className="px-5 pb-6 pt-0">
          <EmptyState
            icon={<Pill />}
            title={t('medication.empty.title')}
            body={t('medication.empty.body')}
            className="px-0 pb-5"
          />
          {buttons}
        </Card>
      )}
      {rows.length > 0 && (
        <Rows
          rows={rows}
          showsStopped={showsStopped}
          onShowStopped={setShowsStopped}
          onOpen={show}
        />
      )}
      {rows.length > 0 && !isDeclared && buttons}
    </MedicationScreen>
  )
}

function AddButton({ children, ...rest }: AppButtonProps) {
  const { t } = useTranslation('journey')
  return (
    <AppButton {...rest}>
      {children}
      {t('medication.add')}
    </AppButton>
  )
}

interface RowsProps {
  rows: Held<Medication>[]
  showsStopped: boolean
  onShowStopped: (shows: boolean) => void
  onOpen: (one: Medication) => void
}

function Rows({ rows, showsStopped, onShowStopped, onOpen }: RowsProps) {
  const { t, i18n } = useTranslation('journey')
  const stopped = rows.filter(({ state }) => state === 'stopped')
  const taken = rows.filter(({ state }) => state !== 'stopped')
  const asNeeded = taken.filter((row) => row.asNeeded)
  const rowOf = (row: Medication) => <Row key={row.id} medication={row} onOpen={onOpen} />
  return (
    <ListGroup>
      {taken.filter((row) => !row.asNeeded).map(rowOf)}
      {asNeeded.length > 0 && (
        <Eyebrow as="h2" className="bg-page px-4 py-2">
          {t('medication.asNeededGroup')}
        </Eyebrow>
      )}
      {asNeeded.map(rowOf)}
      {stopped.length > 0 && (
        <ListRow
          title={
            <span className="text-small text-text-secondary">
              {t('medication.stoppedGroup', { n: localizeDigits(stopped.length, i18n.language) })}
            </span>
          }
          chevron={false}
          trailing={
            <ChevronDown
              aria-hidden="true"
              size={18}
              className={showsStopped ? 'rotate-180' : ''}
            />
          }
          aria-expanded={showsStopped}
          onClick={() => onShowStopped(!showsStopped)}
        />
      )}
      {showsStopped && stopped.map(rowOf)}
    </ListGroup>
  )
}

function Row(props: { medication: Held<Medication>; onOpen: (one: Medication) => void }) {
  const { medication, onOpen } = props
  const { t } = useTranslation('journey')
  const id = useId()
  const dose = medication.inDoubt ? null : medication.currentSchedule
  return (
    <ListRow
      wrap
      aria-label={t('medication.open', { name: medicationLabel(medication) })}
      aria-describedby={`${id}-dose ${id}-state`}
      title={<MedicationNameLine medication={medication} />}
      caption={
        <span id={`${id}-dose`} className="mt-1 flex flex-wrap items-center gap-2 empty:hidden">
          {dose && <DoseAmount strength={medication.strength} amount={dose.amountPerDose} />}
          {dose && <ScheduleTimes {...dose} />}
        </span>
      }
      trailing={
        <span id={`${id}-state`}>
          {medication.inDoubt ? (
            <Badge tone="warning">{t('medication.unchecked')}</Badge>
          ) : (
            <MedicationStateBadge state={medication.state} />
          )}
        </span>
      }
      onClick={() => onOpen(medication)}
      className="py-3"
    />
  )
}
