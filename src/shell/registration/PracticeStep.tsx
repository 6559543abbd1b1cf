import { useId } from 'react'
import { useTranslation } from 'react-i18next'
import { LicenseNumberField } from '#account/licence/LicenseNumberField.tsx'
import { isLicenseProfession, LICENSE_PROFESSIONS } from '#account/licence/licence.ts'
import {
  PRACTITIONER_SPECIALTIES,
  SPECIALTY_OTHER_MAX,
  type Specialty,
  specialtyLabel,
} from '#account/licence/specialties.ts'
import { TextField } from '#ui/controls/TextField.tsx'
import { ChoiceList } from '#ui/lists/ChoiceList.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { JoinButton } from './JoinButton.tsx'
import { effectiveProfession, isPracticeComplete, type Practice } from './persona-step.ts'
import { StepHeading } from './StepHeading.tsx'
import { StepPage, type StepState } from './StepPage.tsx'

interface PracticeStepProps {
  state: StepState
  value: Practice
  onChange: (changes: Partial<Practice>) => void
  isLicenseRequired: boolean
  onContinue: () => void
}

/** A therapist's field, and their number in its register where one is needed. */
export function PracticeStep(props: PracticeStepProps) {
  const { state, value, onChange, isLicenseRequired, onContinue } = props
  const { t } = useTranslation('auth')
  const headingId = useId()
  const profession = effectiveProfession(value, isLicenseRequired)
  const offered = isLicenseRequired ? LICENSE_PROFESSIONS : PRACTITIONER_SPECIALTIES
  const isReady = isPracticeComplete(value, isLicenseRequired)
  return (
    <StepPage
      state={state}
      title={t('persona.practiceBarTitle')}
      footer={<JoinButton ready={isReady} busy={state.busy} onClick={onContinue} />}
    >
      <StepHeading id={headingId} title={t('persona.practiceHeading')}>
        {!isLicenseRequired && t('persona.practiceSub')}
      </StepHeading>
      <ChoiceList<Specialty>
        labelledBy={headingId}
        choices={offered.map((key) => ({ value: key, title: specialtyLabel(t, key) }))}
        chosen={profession}
        onChoose={(chosen) => onChange({ profession: chosen })}
        disabled={state.busy}
      />
      {isLicenseRequired && <Notice>{t('license.eligibleNote')}</Notice>}
      {isLicenseRequired && isLicenseProfession(profession) && (
        <LicenseNumberField
          profession={profession}
          value={value.licenseNumber}
          onChange={(licenseNumber) => onChange({ licenseNumber })}
          disabled={state.busy}
        />
      )}
      {profession === 'other' && (
        <TextField
          // The field appears because "other" was chosen.
          autoFocus
          label={t('persona.profession')}
          placeholder={t('persona.professionPh')}
          hint={t('persona.professionHint')}
          maxLength={SPECIALTY_OTHER_MAX}
          value={value.ownWords}
          onChange={(ownWords) => onChange({ ownWords })}
          disabled={state.busy}
        />
      )}
    </StepPage>
  )
}
