import { useTranslation } from 'react-i18next'
import {
  type ChildFormValue,
  childFormToPerson,
  missingChildFields,
} from '#account/child/child-form.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { FieldHint } from '#ui/controls/FieldHint.tsx'
import { ChildFields } from './ChildFields.tsx'
import { JoinButton } from './JoinButton.tsx'
import { StepHeading } from './StepHeading.tsx'
import { StepPage, type StepState } from './StepPage.tsx'

interface ChildStepProps {
  state: StepState
  value: ChildFormValue
  /** The account stands: nobody has to wait here until the child is saved. */
  canSkip?: boolean
  onChange: (changes: Partial<ChildFormValue>) => void
  onContinue: () => void
  onSkip: () => void
}

/** A new family may name its child at once, or later. */
export function ChildStep(props: ChildStepProps) {
  const { state, value, canSkip = !state.busy, onChange, onContinue, onSkip } = props
  const { t } = useTranslation('auth')
  const missing = missingChildFields(value).map((key) => t(key))
  const isReady = childFormToPerson(value) !== null
  return (
    <StepPage
      state={state}
      title={t('child.barTitle')}
      footer={
        <>
          <JoinButton ready={isReady} busy={state.busy} onClick={onContinue} />
          <AppButton variant="text" block disabled={!canSkip} onClick={onSkip} className="mt-1">
            {t('child.skip')}
          </AppButton>
        </>
      }
    >
      <StepHeading title={t('child.heading')}>{t('child.sub')}</StepHeading>
      <ChildFields value={value} onChange={onChange} disabled={state.busy} />
      {missing.length > 0 && (
        <FieldHint>{t('child.missing', { fields: missing.join(t('child.listSep')) })}</FieldHint>
      )}
      <FieldHint>{t('child.skipNote')}</FieldHint>
    </StepPage>
  )
}
