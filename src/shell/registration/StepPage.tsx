import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { RegistrationLayout } from './RegistrationLayout.tsx'

/** What all steps of joining have in common. */
export interface StepState {
  busy: boolean
  /** What went wrong with the last try. */
  error: string | null
  /** Nobody can tell yet whether it has failed. */
  isUnsure: boolean
  /** Nothing can be sent any more; only a new sign-in helps. */
  isExpired: boolean
  /** Absent where no step came before. */
  onBack?: () => void
}

interface StepPageProps {
  state: StepState
  title: string
  step?: readonly [n: number, m: number]
  footer: ReactNode
  children: ReactNode
}

export function StepPage({ state, title, step, footer, children }: StepPageProps) {
  const { t } = useTranslation('auth')
  const navigate = useNavigate()
  const { error, isUnsure, isExpired, onBack } = state
  const signInAgain = (
    <AppButton
      variant="primary"
      size="lg"
      block
      onClick={() => void navigate('/login', { replace: true })}
    >
      {t('persona.signInAgain')}
    </AppButton>
  )
  return (
    <RegistrationLayout
      title={title}
      step={step}
      onBack={onBack}
      footer={isExpired ? signInAgain : footer}
    >
      {children}
      <ProblemNotice key={error} isUnsure={isUnsure}>
        {error}
      </ProblemNotice>
    </RegistrationLayout>
  )
}
