import { Camera } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { journeyApi } from '#account/child/journey-api.ts'
import type {
  Medication,
  MedicationCandidate,
  MedicationRecognition,
  Person,
} from '#account/child/records.ts'
import { holdPage } from '#core/page/hold-page.ts'
import { maxJourneyImageBytes, uploadJourneyImage } from '#journey/images.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { Skeleton } from '#ui/status/Skeleton.tsx'
import { MutedText, SecondaryText } from '#ui/text/StyledText.tsx'
import { localizeDigits } from '#ui/time/format.ts'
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
import { medicationLabel } from './dose-rules.ts'
import { NameAndStrengthFields } from './MedicationFields.tsx'
import { MedicationScreen, SavedCard } from './MedicationScreen.tsx'
import type { BoxTexts, ConfirmedMedication } from './medication-rules.ts'
import { RecognitionResult } from './RecognitionResult.tsx'
import { newMedicines, unasked } from './unsent-medicines.ts'
import type { NewMedicineWrites } from './use-new-medicine.ts'

type Step =
  | { at: 'camera' | 'uploading' | 'reading' | 'correcting' }
  | { at: 'read'; recognition: MedicationRecognition; chosen: number | null }
  | { at: 'asking'; medication: ConfirmedMedication }

const textsOf = (candidate: MedicationCandidate | null): BoxTexts => ({
  name: candidate?.name ?? '',
  strength: candidate?.strength ?? '',
})

interface AddMedicationFlowProps {
  person: Person
  adding: NewMedicineWrites
  /** A medicine that was begun once, and that the list holds twice. */
  twice: Medication | undefined
  onBack: () => void
}

/** Leads from the photo of a box, or a typed name, to a recorded medicine. Only Save records anything. */
export function AddMedicationFlow({ person, adding, twice, onBack }: AddMedicationFlowProps) {
  const { t, i18n } = useTranslation('journey')
  const { t: common } = useTranslation()
  const kept = newMedicines.useForm(person.id)
  const keep = (part: Partial<typeof kept>) => newMedicines.change(person.id, part)
  const { typed } = kept
  const { added, late, problem } = adding
  // Whoever left by a slip goes on where they were.
  const [step, setStep] = useState<Step>(
    kept.asked
      ? { at: 'asking', medication: kept.asked }
      : { at: typed.name || typed.strength ? 'correcting' : 'camera' },
  )
  const [file, setFile] = useState<File | null>(null)
  const [failure, setFailure] = useState<UploadFailure | 'read' | null>(null)
  const preview = usePreviewUrl(file)
  const mb = localizeDigits(bytesToMegabytes(maxJourneyImageBytes), i18n.language)

  const isOpen = useIsShown()
  // Holds the page from the first step on: the camera sends the app to the background, where it would reload.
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
      // Another medicine may be typed by now, and would get the photo of this one.
      if (!isOpen.current) return
      setFailure(photoRef ? 'read' : reportUploadFailure('medication-photo', error))
      keep({ photoRef })
      setStep({ at: photoRef ? 'correcting' : 'camera' })
    }
  }

  function correct(texts: BoxTexts, photoRef: string | null) {
    keep({ ...unasked, typed: texts, photoRef })
    setStep({ at: 'correcting' })
  }

  function confirm(texts: BoxTexts, form: string | null, photoRef: string | null) {
    const name = texts.name.trim()
    if (!name) return correct(texts, photoRef)
    setFailure(null)
    adding.forgetFailure()
    const medication = { name, strength: texts.strength.trim(), form, photoRef }
    keep({ ...unasked, asked: medication })
    setStep({ at: 'asking', medication })
  }

  if (added) {
    const { medication, isEarlier, lacksTimes } = added
    return (
      <MedicationScreen key="saved" title={t('medPhoto.title')} onBack={onBack}>
        <SavedCard
          title={t('medPhoto.savedTitle')}
          body={<bdi className="[overflow-wrap:anywhere]">{medication.name}</bdi>}
          warning={
            (isEarlier && t('medPhoto.savedEarlier')) ||
            (twice?.name === medication.name &&
              t('medication.twice', { name: isolated(medicationLabel(medication)) })) ||
            (lacksTimes && t('medPhoto.savedWithoutTimes'))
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
  const saveFailure = (
    <>
      {late && (
        <Notice role="status">{t('medPhoto.savedOther', { name: isolated(late.name) })}</Notice>
      )}
      {problem && (
        <Notice tone="warning" role="status">
          {problem}
        </Notice>
      )}
    </>
  )

  if (step.at === 'asking') {
    const { medication } = step
    return (
      <DoseQuestions
        medication={medication}
        saving={adding.isSending}
        failure={saveFailure}
        photo={photo}
        answers={kept.answers}
        onAnswer={(answers) => keep({ answers: { ...kept.answers, ...answers } })}
        onCancel={() => correct(typed, medication.photoRef)}
        onSave={adding.save}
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
        <CameraCard mb={mb} onPick={read} onType={() => correct(textsOf(null), null)} />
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
          onCorrect={(one) => correct(textsOf(one), step.recognition.photoRef)}
        />
      )}
      {step.at === 'correcting' && (
        <Card>
          <form
            className="grid gap-4"
            onSubmit={(event) => {
              event.preventDefault()
              confirm(typed, null, kept.photoRef)
            }}
          >
            <NameAndStrengthFields
              value={typed}
              onChange={(changed) => keep({ typed: { ...typed, ...changed } })}
            />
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
