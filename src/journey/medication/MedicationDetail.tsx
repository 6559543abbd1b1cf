import { useQuery } from '@tanstack/react-query'
import { Clock, Pause, Pencil, Play } from 'lucide-react'
import { useEffect, useId, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import type { Medication, MedicationReminder } from '#account/child/records.ts'
import { isNativeShell } from '#core/config/platform.ts'
import { useWebPush } from '#core/notifications/use-web-push.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { ToggleSwitch } from '#ui/controls/ToggleSwitch.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { Eyebrow, MutedText, SecondaryText } from '#ui/text/StyledText.tsx'
import { WrittenText } from '#ui/text/WrittenText.tsx'
import { formatDayMonth } from '#ui/time/format.ts'
import { DoseHint } from './DoseFields.tsx'
import { medicationLabel, recordedDose } from './dose-rules.ts'
import { MedicationEditScreen } from './MedicationEditScreen.tsx'
import {
  DoseAmount,
  fitsHeader,
  MedicationNameLine,
  MedicationStateBadge,
  ScheduleTimes,
  WholeNumbers,
} from './MedicationParts.tsx'
import { DoubtNotice, MedicationScreen, NotRenewedNotice } from './MedicationScreen.tsx'
import { MedicineProblems } from './MedicineProblems.tsx'
import type { Held, MedicationRecords } from './medication-records.ts'
import { type EditMode, forgetStopped } from './unsent-medicines.ts'
import { useMedicineWrites } from './use-medicine-writes.ts'

interface MedicationDetailProps {
  records: MedicationRecords
  medication: Held<Medication>
  onBack: () => void
}

export function MedicationDetail({ records, medication, onBack }: MedicationDetailProps) {
  const { t, i18n } = useTranslation('journey')
  const { id, state, inDoubt } = medication
  const writes = useMedicineWrites(records, medication)
  const { editing } = writes
  const edit = (mode: EditMode | null) => writes.edit(mode, medication)
  const busy = [writes.state, writes.reminder, writes.texts, writes.dose].some((one) => one.isStill)
  const list = useQuery(records.reads.list)
  const reminder = useQuery(records.reads.reminder(id))
  useEffect(() => {
    if (!editing) forgetStopped([medication])
  }, [medication, editing])

  if (editing) {
    return (
      <MedicationEditScreen
        key={editing}
        medication={medication}
        mode={editing}
        writes={writes}
        onBack={() => edit(null)}
      />
    )
  }

  const header = {
    title: fitsHeader(medication) ? (
      <MedicationNameLine medication={medication} large />
    ) : (
      <>
        {t('medication.title')}
        <span className="sr-only">: {medicationLabel(medication)}</span>
      </>
    ),
    subtitle: t('medication.since', { date: formatDayMonth(medication.startedAt, i18n.language) }),
    onBack,
  }

  if (inDoubt) {
    return (
      <MedicationScreen {...header}>
        <DoubtNotice checking={list.isFetching} onCheck={records.readAllAgain} />
      </MedicationScreen>
    )
  }

  return (
    <MedicationScreen {...header} list={list} trailing={<MedicationStateBadge state={state} />}>
      {!fitsHeader(medication) && (
        <h2 className="px-1">
          <MedicationNameLine medication={medication} large />
        </h2>
      )}
      <NotRenewedNotice list={list} />
      <CurrentDose medication={medication} />
      {state !== 'stopped' && (
        <ListGroup variant="list">
          <ListRow
            wrap
            icon={<Clock />}
            title={t('medication.editSchedule')}
            disabled={busy}
            onClick={() => edit('schedule')}
          />
          <ListRow
            wrap
            icon={<Pencil />}
            title={t('medication.editDetails')}
            disabled={busy}
            onClick={() => edit('details')}
          />
        </ListGroup>
      )}
      {state === 'active' && reminder.data && (
        <ReminderCard
          reminder={reminder.data}
          medication={medication}
          hasFailed={writes.reminder.hasFailed}
          busy={busy}
          checking={reminder.isFetching}
          onCheck={reminder.refetch}
          onSwitch={writes.setReminder}
          onAdopt={writes.adoptSchedule}
        />
      )}
      <EarlierDoses medication={medication} />
      <MedicineProblems
        medication={medication}
        writes={writes}
        without={reminder.data?.inDoubt ? ['reminder'] : []}
      />
      {state === 'stopped' ? (
        <Card>
          <SecondaryText>{t('medication.stoppedNote')}</SecondaryText>
        </Card>
      ) : (
        <StateActions isPaused={state === 'paused'} busy={busy} onChange={writes.setState} />
      )}
    </MedicationScreen>
  )
}

function CurrentDose({ medication }: { medication: Medication }) {
  const { t } = useTranslation('journey')
  const { currentSchedule, strength, note } = medication
  const dose = recordedDose(medication)
  const hasDose = currentSchedule !== null || dose.amountPerDose !== ''
  if (!hasDose && !note) return null
  return (
    <ListGroup>
      {hasDose && (
        <div className="flex flex-wrap items-center justify-between gap-x-3 gap-y-2 px-4 py-3">
          <div className="min-w-0">
            <Eyebrow as="h2">{t('medication.schedule')}</Eyebrow>
            <DoseAmount
              // Alone, it would be missed.
              strength={currentSchedule && strength}
              amount={dose.amountPerDose}
              className="text-lead font-bold text-heading"
            />
          </div>
          <ScheduleTimes {...dose} frequency={dose.frequency ?? undefined} large />
        </div>
      )}
      {note && (
        <div className="px-4 py-3">
          <Eyebrow as="h2">{t('medEdit.noteField')}</Eyebrow>
          <WrittenText>{note}</WrittenText>
        </div>
      )}
    </ListGroup>
  )
}

interface ReminderCardProps {
  reminder: Held<MedicationReminder>
  medication: Medication
  hasFailed: boolean
  busy: boolean
  checking: boolean
  onCheck: () => void
  onSwitch: (enabled: boolean) => void
  onAdopt: () => void
}

function ReminderCard(props: ReminderCardProps) {
  const { reminder, medication, hasFailed, busy, checking, onCheck, onSwitch, onAdopt } = props
  const { t } = useTranslation('journey')
  const { isPermissionGranted } = useWebPush()
  const { enabled, following, pending, inDoubt } = reminder
  const schedules = [medication.currentSchedule, ...medication.supersededSchedules]
  const timesOf = (label: string, { id, times }: { id: string; times: string[] }) => (
    <div className="flex flex-wrap items-center gap-x-2 gap-y-1">
      <MutedText>{label}</MutedText>
      <ScheduleTimes times={times} timezone={schedules.find((one) => one?.id === id)?.timezone} />
    </div>
  )
  return (
    <Card className="grid gap-2.5 py-2">
      <div className="flex min-h-tap items-center gap-1">
        <h2 className="flex-1 font-bold text-heading">{t('medication.reminder')}</h2>
        {!inDoubt && (
          <>
            <MutedText>{t(enabled ? 'medication.reminderOn' : 'medication.reminderOff')}</MutedText>
            <ToggleSwitch
              label={t('medication.reminder')}
              checked={enabled}
              // A disabled switch would lose the keyboard's focus.
              aria-disabled={busy}
              onChange={onSwitch}
              className="aria-disabled:opacity-45"
            />
          </>
        )}
      </div>
      {enabled && !inDoubt && !isNativeShell() && !isPermissionGranted && (
        <DoseHint>{t('medication.noNotifications')}</DoseHint>
      )}
      {hasFailed && !medication.currentSchedule && <DoseHint>{t('medEdit.needTimes')}</DoseHint>}
      {inDoubt && (
        <div className="pb-2">
          <DoubtNotice checking={checking} onCheck={onCheck} />
        </div>
      )}
      {!inDoubt && enabled && reminder.followingSupersededSchedule && (
        <div className="grid gap-2.5 pb-2">
          <Notice tone="warning">{t('medication.scheduleChanged')}</Notice>
          <div className="flex flex-wrap justify-between gap-x-4 gap-y-2">
            {following && timesOf(t('medication.remindingAt'), following)}
            {pending && timesOf(t('medication.newTimes'), pending)}
          </div>
          {pending && (
            <AppButton variant="primary" size="sm" disabled={busy} onClick={onAdopt}>
              {t('medication.adopt')}
            </AppButton>
          )}
        </div>
      )}
    </Card>
  )
}

function EarlierDoses({ medication }: { medication: Medication }) {
  const { t, i18n } = useTranslation('journey')
  if (medication.supersededSchedules.length === 0) return null
  return (
    <section className="mt-2">
      <Eyebrow as="h2" className="mx-2 mb-2">
        {t('medication.previousDoses')}
      </Eyebrow>
      <ListGroup>
        {medication.supersededSchedules.map((dose) => (
          <div key={dose.id} className="flex flex-wrap items-center gap-2 px-4 py-3">
            <bdi className="[overflow-wrap:anywhere]">
              <WholeNumbers text={dose.amountPerDose} />
            </bdi>
            <ScheduleTimes {...dose} />
            <MutedText className="ms-auto">
              {t('medication.until', {
                date: formatDayMonth(dose.supersededAt ?? dose.effectiveFrom, i18n.language),
              })}
            </MutedText>
          </div>
        ))}
      </ListGroup>
    </section>
  )
}

interface StateActionsProps {
  isPaused: boolean
  busy: boolean
  onChange: (verb: 'pause' | 'resume' | 'stop') => void
}

function StateActions({ isPaused, busy, onChange }: StateActionsProps) {
  const { t } = useTranslation('journey')
  const id = useId()
  /** Null until the question was asked: only then is there a focus to move. */
  const [isAsking, setAsking] = useState<boolean | null>(null)
  const cancel = useRef<HTMLButtonElement>(null)
  const stop = useRef<HTMLButtonElement>(null)
  useEffect(() => {
    if (isAsking !== null) (isAsking ? cancel : stop).current?.focus()
  }, [isAsking])

  if (isAsking) {
    return (
      <Card
        tone="warning"
        role="alertdialog"
        aria-label={t('medication.stop')}
        aria-describedby={id}
        onKeyDown={({ key }) => key === 'Escape' && setAsking(false)}
        className="grid gap-3"
      >
        <div id={id}>
          <p className="font-semibold text-warning-text">{t('medication.stopTerminal')}</p>
          <p className="mt-1 text-small text-text-secondary">{t('medication.stoppedNote')}</p>
        </div>
        <div className="grid grid-cols-2 gap-2">
          <AppButton
            variant="danger"
            disabled={busy}
            onClick={() => {
              setAsking(false)
              onChange('stop')
            }}
          >
            {t('medication.stop')}
          </AppButton>
          <AppButton ref={cancel} disabled={busy} onClick={() => setAsking(false)}>
            {t('profile.cancel')}
          </AppButton>
        </div>
      </Card>
    )
  }

  const verb = isPaused ? 'resume' : 'pause'
  const Icon = isPaused ? Play : Pause
  return (
    <div className="grid gap-2 text-center">
      <AppButton
        variant={isPaused ? 'primary' : 'outline'}
        disabled={busy}
        onClick={() => onChange(verb)}
      >
        <Icon aria-hidden="true" size={20} />
        {t(`medication.${verb}`)}
      </AppButton>
      {!isPaused && <MutedText>{t('medication.pauseNote')}</MutedText>}
      <AppButton
        ref={stop}
        variant="danger-outline"
        disabled={busy}
        onClick={() => setAsking(true)}
        className="mt-2"
      >
        {t('medication.stop')}
      </AppButton>
      <MutedText>{t('medication.stopTerminal')}</MutedText>
    </div>
  )
}
