import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import type { Medication } from '#account/child/records.ts'
import { holdPage } from '#core/page/hold-page.ts'
import { Card } from '#ui/lists/Card.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { DoseFields, DoseHint } from './DoseFields.tsx'
import {
  buildSchedule,
  needsTimesForReminder,
  scheduleFormFrom,
  scheduleTimeZone,
} from './dose-rules.ts'
import { MedicationNoteField, NameAndStrengthFields } from './MedicationFields.tsx'
import { MedicationLabel } from './MedicationParts.tsx'
import { MedicationScreen, SavedCard, SaveFooter } from './MedicationScreen.tsx'
import type { Edited } from './medication-records.ts'
import { changesTo, isEmpty } from './medication-rules.ts'
import { useMedicationRecords } from './use-medication-records.ts'

export type EditMode = 'schedule' | 'details'

const NOTE_WARNINGS = { failed: 'medEdit.noteFailed', unknown: 'medEdit.noteUnknown' } as const

interface MedicationEditScreenProps {
  personId: string
  medication: Medication
  mode: EditMode
  onBack: () => void
}

export function MedicationEditScreen(props: MedicationEditScreenProps) {
  const { personId, medication, mode, onBack } = props
  const { t } = useTranslation('journey')
  const { records, busy, result, isLate, run } = useMedicationRecords<Edited>(personId)
  // What a refresh brings meanwhile is neither put into the form nor overwritten by it.
  const [opened] = useState(medication)
  const [edit] = useState(() => records.startEditing(opened))
  const [form, setForm] = useState(() => scheduleFormFrom(opened.currentSchedule))
  const [box, setBox] = useState({ name: opened.name, strength: opened.strength ?? '' })
  const [note, setNote] = useState(opened.note ?? '')
  useEffect(holdPage, [])

  const isDose = mode === 'schedule'
  const texts = isDose ? { note } : { ...box, note }
  const schedule = isDose ? buildSchedule(form, scheduleTimeZone()) : null
  const isChanged = isLate || result?.outcome === 'unknown' || !isEmpty(changesTo(opened, texts))
  const canSave = isDose ? schedule !== null : isChanged && box.name.trim() !== ''
  const header = {
    title: t(`medEdit.${mode}Title`),
    subtitle: <MedicationLabel medication={medication} cut />,
    backLabel: t('medEdit.back'),
    onBack: () => busy || onBack(),
  }

  if (result?.outcome === 'saved') {
    const saved = result.kind === 'schedule' ? 'medEdit.savedSchedule' : 'medEdit.savedDetails'
    return (
      <MedicationScreen key="saved" {...header}>
        <SavedCard
          title={t(saved)}
          body={t(`${saved}Note`)}
          warning={
            result.note && result.note !== 'saved' && !isLate && t(NOTE_WARNINGS[result.note])
          }
          backLabel={t('medEdit.backToMedication')}
          onBack={onBack}
        />
      </MedicationScreen>
    )
  }

  return (
    <MedicationScreen {...header}>
      <Card>
        <fieldset disabled={busy} className="grid min-w-0 grid-cols-1 gap-4">
          <MutedText>{t(`medEdit.${mode}Lead`)}</MutedText>
          {isDose ? (
            <DoseFields form={form} onChange={setForm} />
          ) : (
            <NameAndStrengthFields value={box} onChange={setBox} />
          )}
          {isDose && needsTimesForReminder(form) && <DoseHint>{t('medEdit.needTimes')}</DoseHint>}
          <MedicationNoteField value={note} onChange={setNote} />
        </fieldset>
      </Card>
      <SaveFooter
        label={t(busy ? 'medEdit.saving' : 'medEdit.save')}
        saving={busy}
        disabled={!canSave}
        onSave={() => run(() => edit(texts, schedule))}
        failure={
          isLate ? (
            <Notice role="status">{t('medication.arrivedLateSave')}</Notice>
          ) : (
            result && (
              <Notice tone={result.outcome === 'failed' ? 'error' : 'warning'} role="alert">
                {t(result.outcome === 'failed' ? 'medEdit.failed' : 'medication.unknownSave')}
              </Notice>
            )
          )
        }
      />
    </MedicationScreen>
  )
}
