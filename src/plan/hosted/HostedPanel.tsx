import type { ComponentProps, ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { StageStatus } from '#rooms/screens.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'

interface HostedPanelProps extends Omit<ComponentProps<typeof StageStatus>, 'children'> {
  onExit(): void
  /** What can be done before going back. */
  children?: ReactNode
}

/** What is said in the stage's place. It always has a way back to the plan. */
export function HostedPanel({ onExit, children, ...status }: HostedPanelProps) {
  const { t } = useTranslation('plan')
  return (
    <StageStatus key={status.title} {...status}>
      {children}
      <AppButton size="lg" onClick={onExit}>
        {t('hosted.backToPlan')}
      </AppButton>
    </StageStatus>
  )
}

interface EndPanelProps {
  kind:
    | 'removed'
    | 'ended'
    | 'cancelled'
    | 'notOpen'
    | 'gone'
    | 'displaced'
    | 'unavailable'
    | 'descriptor'
  role: 'status' | 'alert'
  onExit(): void
  onTryAgain?(): void
  isTryingAgain?: boolean
}

/** Why there is no stage, or none any more. */
export function EndPanel({ kind, onTryAgain, isTryingAgain, ...panel }: EndPanelProps) {
  const { t } = useTranslation('plan', { keyPrefix: 'hosted' })
  return (
    <HostedPanel {...panel} title={t(`${kind}Title`)} body={t(`${kind}Body`)}>
      {onTryAgain && (
        <AppButton variant="primary" size="lg" busy={isTryingAgain} onClick={onTryAgain}>
          {t('tryAgain')}
        </AppButton>
      )}
    </HostedPanel>
  )
}
