import { useId } from 'react'
import { useTranslation } from 'react-i18next'
import type { MedicationCandidate, MedicationRecognition } from '#account/child/records.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { ChoiceRow } from '#ui/lists/ChoiceRow.tsx'
import { useArrivalFocus } from '#ui/screen/use-arrival-focus.ts'
import { MedicationLabel } from './MedicationParts.tsx'

interface RecognitionResultProps {
  recognition: MedicationRecognition
  /** A place in the list: two candidates often differ in nothing but their strength. */
  chosen: number | null
  onChoose: (place: number) => void
  onConfirm: (candidate: MedicationCandidate) => void
  onCorrect: (candidate: MedicationCandidate | null) => void
}

export function RecognitionResult(props: RecognitionResultProps) {
  const { recognition, chosen, onChoose, onConfirm, onCorrect } = props
  const { outcome, candidates } = recognition
  const { t } = useTranslation('journey')
  const id = useId()
  const heading = useArrivalFocus()
  const candidate = candidates[chosen ?? 0]

  if (outcome === 'unreadable' || !candidate) {
    return (
      <Card className="grid gap-3">
        <h2 ref={heading} tabIndex={-1} className="outline-none">
          {t('medPhoto.unreadable')}
        </h2>
        <AppButton variant="primary" size="lg" onClick={() => onCorrect(null)}>
          {t('medPhoto.typeInstead')}
        </AppButton>
      </Card>
    )
  }

  const mustChoose = outcome === 'several'
  // What "Continue" would take is what is ticked.
  const ticked = mustChoose ? chosen : (chosen ?? 0)
  return (
    <Card className="grid grid-cols-1 gap-3">
      <h2 ref={heading} tabIndex={-1} className="font-bold text-heading outline-none">
        {t(`medPhoto.outcome.${outcome}`)}
      </h2>
      <div
        role="radiogroup"
        aria-label={t('medPhoto.chooseOne')}
        className="-mx-4 divide-y divide-hairline border-y border-hairline"
      >
        {candidates.map((one, place) => (
          <ChoiceRow
            // biome-ignore lint/suspicious/noArrayIndexKey: a candidate is known by its place.
            key={place}
            type="radio"
            name={id}
            title={<MedicationLabel medication={one} />}
            caption={one.reason && <bdi>{one.reason}</bdi>}
            checked={place === ticked}
            onChange={() => onChoose(place)}
          />
        ))}
      </div>
      <AppButton
        variant="primary"
        size="lg"
        disabled={ticked === null}
        onClick={() => onConfirm(candidate)}
      >
        {t('medPhoto.continue')}
      </AppButton>
      <AppButton onClick={() => onCorrect(candidate)}>{t('medPhoto.notQuite')}</AppButton>
    </Card>
  )
}
