import { type ReactNode, useEffect } from 'react'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { useArrivalFocus } from '#ui/screen/use-arrival-focus.ts'
import { MutedText } from '#ui/text/StyledText.tsx'
import { useGrowthText } from '../../growth/growth-text.ts'
import { StepWarning, stepHeadingClass } from '../StepParts.tsx'

interface PanelFrameProps {
  title: string
  intro: string
  problem: string | null
  sendLabel: string
  canSend: boolean
  isSending: boolean
  onSend(): void
  onCancel(): void
  children: ReactNode
}

/** A form that takes the place of the sheet's body. */
export function PanelFrame({ title, intro, problem, isSending, ...props }: PanelFrameProps) {
  const { t } = useGrowthText()
  const heading = useArrivalFocus()
  useEffect(() => {
    heading.current?.scrollIntoView({ block: 'nearest' })
  }, [heading])
  return (
    <section className="flex flex-col gap-4">
      <div className="grid gap-1">
        <h3 ref={heading} tabIndex={-1} className={`${stepHeadingClass} outline-none`}>
          {title}
        </h3>
        <MutedText>{intro}</MutedText>
      </div>
      {props.children}
      {problem && <StepWarning>{problem}</StepWarning>}
      <div className="flex flex-wrap gap-2">
        <AppButton
          variant="primary"
          className="flex-1"
          busy={isSending}
          disabled={!props.canSend}
          onClick={props.onSend}
        >
          {props.sendLabel}
        </AppButton>
        <AppButton disabled={isSending} onClick={props.onCancel}>
          {t('practitioner.cancel')}
        </AppButton>
      </div>
    </section>
  )
}
