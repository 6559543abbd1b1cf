import { Camera } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { journeyApi } from '#account/child/journey-api.ts'
import type { MedicationCandidate, MedicationRecognition, Person } from '#account/child/records.ts'
import { holdPage } from '#core/page/hold-page.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { maxJourneyImageBytes, uploadJourneyImage } from '#journey/images.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { Skeleton } from '#ui/status/Skeleton.tsx'
import { MutedText, SecondaryText } from '#ui/text/StyledText.tsx'
import { fromIsoDay } from '#ui/time/calendar.ts'
import { formatLongDate, localizeDigits } from '#ui/time/format.ts'
import { useIsShown } from '#ui/use-is-shown.ts'
import { UploadFailureRef } from '#uploads/failures/UploadFailureRef.tsx'
import {
  bytesToMegabytes,
  reportUploadFailure,
  type UploadFailure,
  uploadFailureText,
} from '#uploads/failures/upload-failure.ts'
import { usePreviewUrl } from '#uploads/pictures/use-preview-url.ts'
import { DoseQuestions } from './DoseQuestions.tsx'
import { amountLine } from './dose-note.ts'
import { losesTimes } from './dose-rules.ts'
import { type BoxTexts, NameAndStrengthFields } from './MedicationFields.tsx'
import { MedicationScreen, SavedCard } from './MedicationScreen.tsx'
import type { Added } from './medication-records.ts'
import { type ConfirmedMedication, type DoseAnswers, newMedicationOf } from './medication-rules.ts'
import { RecognitionResult } from './RecognitionResult.tsx'
import { newMedicines, unasked } from './unsent-medicines.ts'
import { useMedicationRecords } from './use-medication-records.ts'

type Step =
  | { at: 'camera' | 'uploading' | 'reading' }
  | { at: 'read'; recognition: MedicationRecognition; chosen: number | null }
  | { at: 'correcting'; photoRef: string | null }
  | { at: 'asking'; medication: ConfirmedMedication }

const textsOf = (candidate: MedicationCandidate | null): BoxTexts => ({
  name: candidate?.name ?? '',
  strength: candidate?.strength ?? '',
})

/** From the photo of a box, or a typed name, to a recorded medicine. Only Save records anything. */
export function AddMedicationFlow({ person, onBack }: { person: Person; onBack: () => void }) {
  const { t, i18n } = useTranslation('journey')
  const { t: common } = useTranslation()
  const {
    records,
    busy: saving,
    result,
    isLate,
    run,
    forget,
  } = useMedicationRecords<Added>(person.id)
  const kept = newMedicines.useForm(person.id)
  const keep = (part: Partial<typeof kept>) => newMedicines.change(person.id, part)
  const { typed } = kept
  const [add] = useState(() => kept.add ?? records.startAdding())
  const [step, setStep] = useState<Step>(
    kept.asked ? { at: 'asking', medication: kept.asked } : { at: 'camera' },
  )
  const [file, setFile] = useState<File | null>(null)
  const [failure, setFailure] = useState<UploadFailure | 'read' | null>(null)
  /** Of what was saved last. */
  const [lacksTimes, setLacksTimes] = useState(false)
  const preview = usePreviewUrl(file)
  const mb = localizeDigits(bytesToMegabytes(maxJourneyImageBytes), i18n.language)

  const isOpen = useIsShown()
  // From the first step on: the camera sends the app to the background, where it would reload.
  useEffect(() => holdPage(), [])

  async function read(picked: File) {
    setFailure(null)
    setFile(picked)
    setStep({ at: 'uploading' })
    let photoRef: string | null = null
    try {
      photoRef = (await uploadJourneyImage(picked, person.id)).attachmentId
      if (!isOpen.current) return
      setStep({ at: 'reading' })
      const recognition = await journeyApi.recogniseMedication(person.id, photoRef)
      setStep({ at: 'read', recognition, chosen: recognition.candidates.length === 1 ? 0 : null })
    } catch (error) {
      setFailure(photoRef ? 'read' : reportUploadFailure('medication-photo', error))
      setStep(photoRef ? { at: 'correcting', photoRef } : { at: 'camera' })
    }
  }

  function correct(texts: BoxTexts, photoRef: string | null) {
    keep({ ...unasked, typed: texts })
    setStep({ at: 'correcting', photoRef })
  }

  function confirm(texts: BoxTexts, form: string | null, photoRef: string | null) {
    const name = texts.name.trim()
    if (!name) return correct(texts, photoRef)
    setFailure(null)
    // Of an unanswered try the family must still hear.
    if (result?.outcome === 'failed' && !isLate) forget()
    const medication = { name, strength: texts.strength.trim(), form, photoRef }
    keep({ ...unasked, asked: medication })
    setStep({ at: 'asking', medication })
  }

  function save(medication: ConfirmedMedication, answers: DoseAnswers) {
    const body = newMedicationOf(medication, answers, new Date().toISOString(), {
      endsOn: (day) =>
        `${t('medPhoto.ask.untilLabel')} ${formatLongDate(fromIsoDay(day) ?? day, i18n.language)}`,
      eachTime: (amount) => amountLine(t('medPhoto.ask.sumAmount'), amount),
    })
    setLacksTimes(losesTimes(answers))
    void run(async () => {
      const isSamePerson = samePersonCheck()
      keep({ add, isSending: true })
      const added = await add(body)
      if (!isSamePerson()) return added
      if (added.outcome === 'saved') newMedicines.discard(person.id)
      else keep({ isSending: false })
      return added
    })
  }

  if (result?.outcome === 'saved') {
    return (
      <MedicationScreen key="saved" title={t('medPhoto.title')} onBack={onBack}>
        <SavedCard
          title={t('medPhoto.savedTitle')}
          body={<bdi className="[overflow-wrap:anywhere]">{result.name}</bdi>}
          warning={
            result.isEarlier
              ? t('medPhoto.savedEarlier')
              : lacksTimes && t('medPhoto.savedWithoutTimes')
          }
          backLabel={t('medPhoto.backToMedication')}
          onBack={onBack}
        />
      </MedicationScreen>
    )
  }

  const photo = preview && (
    <img
      src={preview}
      alt={t('medPhoto.previewAlt')}
      className={`w-full rounded-card border border-hairline bg-cream-warm object-contain ${step.at === 'asking' ? 'h-24' : 'h-44'}`}
    />
  )
  const saveFailure = isLate ? (
    <Notice role="status">{t('medication.arrivedLateSave')}</Notice>
  ) : (
    result && (
      <Notice tone="warning" role="status">
        {t(result.outcome === 'failed' ? 'medPhoto.failed.save' : 'medication.unknownSave')}
      </Notice>
    )
  )

  if (step.at === 'asking') {
    const { medication } = step
    return (
      <DoseQuestions
        medication={medication}
        saving={saving}
        failure={saveFailure}
        photo={photo}
        answers={kept.answers}
        onAnswer={(answers) => keep({ answers: { ...kept.answers, ...answers } })}
        onCancel={() => correct(typed, medication.photoRef)}
        onDone={(answers) => save(medication, answers)}
      />
    )
  }

  return (
    <MedicationScreen key={step.at} title={t('medPhoto.title')} step={1} onBack={onBack}>
      {saveFailure}
      {failure && (
        <Notice tone="warning" role="status">
          {failure === 'read'
            ? t('medPhoto.failed.read')
            : uploadFailureText(common, failure.cause, {}, { mb })}
          {failure !== 'read' && <UploadFailureRef failure={failure} />}
        </Notice>
      )}
      {photo}
      {step.at === 'camera' && (
        <CameraCard mb={mb} onPick={read} onType={() => correct(typed, null)} />
      )}
      {(step.at === 'uploading' || step.at === 'reading') && (
        <Card className="grid gap-3">
          <SecondaryText role="status">{t(`medPhoto.${step.at}`)}</SecondaryText>
          <Skeleton lines={2} aria-hidden="true" />
        </Card>
      )}
      {step.at === 'read' && (
        <RecognitionResult
          recognition={step.recognition}
          chosen={step.chosen}
          onChoose={(chosen) => setStep({ ...step, chosen })}
          onConfirm={(one) => {
            keep({ typed: textsOf(null) })
            confirm(textsOf(one), one.form, step.recognition.photoRef)
          }}
          onCorrect={(one) => correct(one ? textsOf(one) : typed, step.recognition.photoRef)}
        />
      )}
      {step.at === 'correcting' && (
        <Card>
          <form
            className="grid gap-4"
            onSubmit={(event) => {
              event.preventDefault()
              confirm(typed, null, step.photoRef)
            }}
          >
            <NameAndStrengthFields value={typed} onChange={(texts) => keep({ typed: texts })} />
            <AppButton type="submit" variant="primary" size="lg" disabled={!typed.name.trim()}>
              {t('medPhoto.continue')}
            </AppButton>
          </form>
        </Card>
      )}
    </MedicationScreen>
  )
}

interface CameraCardProps {
  mb: string
  onPick: (file: File) => void
  onType: () => void
}

function CameraCard({ mb, onPick, onType }: CameraCardProps) {
  const { t } = useTranslation(['journey', 'common'])
  const picker = useRef<HTMLInputElement>(null)
  return (
    <Card className="grid gap-3">
      <p>{t('medPhoto.guide')}</p>
      <MutedText>{t('common:upload.limits.photo', { mb })}</MutedText>
      <input
        ref={picker}
        hidden
        type="file"
        accept="image/*"
        capture="environment"
        onChange={({ target }) => {
          const picked = target.files?.[0]
          target.value = ''
          if (picked) onPick(picked)
        }}
      />
      <AppButton variant="primary" size="lg" onClick={() => picker.current?.click()}>
        <Camera aria-hidden="true" size={20} />
        {t('medPhoto.takePhoto')}
      </AppButton>
      <AppButton size="lg" onClick={onType}>
        {t('medPhoto.typeInstead')}
      </AppButton>
    </Card>
  )
}
