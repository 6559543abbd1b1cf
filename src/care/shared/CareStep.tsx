import { type ComponentProps, type ReactNode, useLayoutEffect, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { AppButton, type AppButtonProps } from '#ui/controls/AppButton.tsx'
import { PinnedFooter } from '#ui/screen/PinnedFooter.tsx'
import { ScreenFooter } from '#ui/screen/ScreenFooter.tsx'
import { ScreenHeader } from '#ui/screen/ScreenHeader.tsx'
import { SecondaryText } from '#ui/text/StyledText.tsx'

interface CareStepProps extends Omit<ComponentProps<typeof ScreenHeader>, 'backLabel'> {
  intro?: string
  children: ReactNode
}

/**
 * One of several screens that the layout takes for one page. Each begins at its top, and the tap that
 * brought it presses nothing on it. Steps in one place need keys of their own.
 */
export function CareStep({ intro, children, ...header }: CareStepProps) {
  const { t } = useTranslation('care')
  const step = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    step.current?.closest('main')?.parentElement?.scrollTo(0, 0)
  }, [])
  return (
    <div ref={step} className="flex flex-col gap-4">
      <ScreenHeader {...header} backLabel={t('back')} />
      {intro && <SecondaryText className="px-1">{intro}</SecondaryText>}
      {children}
    </div>
  )
}

/** The step's main button, near the thumb; `below` is a lesser one. */
export function PinnedButton({ below, ...button }: AppButtonProps & { below?: ReactNode }) {
  return (
    <ScreenFooter isPadded>
      <PinnedFooter>
        <div className="grid gap-1">
          <AppButton variant="primary" size="lg" {...button} />
          {below}
        </div>
      </PinnedFooter>
    </ScreenFooter>
  )
}
