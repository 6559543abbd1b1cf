import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { BackButton } from '#ui/controls/BackButton.tsx'
import { PinnedFooter } from '#ui/screen/PinnedFooter.tsx'
import { useArrivalFocus } from '#ui/screen/use-arrival-focus.ts'
import { localizeDigits } from '#ui/time/format.ts'

interface RegistrationLayoutProps {
  title: string
  subtitle?: ReactNode
  /** Which of how many steps this is. */
  step?: readonly [n: number, m: number]
  onBack?: () => void
  footer: ReactNode
  children: ReactNode
}

/** The page around each step of a registration. */
export function RegistrationLayout(props: RegistrationLayoutProps) {
  const { title, subtitle, step, onBack, footer, children } = props
  const { t, i18n } = useTranslation(['auth', 'common'])
  const heading = useArrivalFocus()
  const number = (value: number) => localizeDigits(value, i18n.language)
  return (
    // With little height, header and footer scroll with the text.
    <div className="flex h-screen flex-col bg-page low:block low:overflow-y-auto">
      <header
        data-slot="registration-bar"
        className="flex flex-none items-center gap-1 border-b border-hairline px-2 pb-1.5 pt-[calc(var(--qu-safe-top)+0.375rem)]"
      >
        {onBack ? (
          <BackButton data-testid="registration-back" onClick={onBack} />
        ) : (
          <span className="h-tap w-2 flex-none" />
        )}
        <div className="min-w-0 flex-1">
          <h1
            ref={heading}
            tabIndex={-1}
            className="truncate text-lead font-bold text-heading outline-none"
          >
            {title}
          </h1>
          {subtitle && <p className="text-small text-text-muted">{subtitle}</p>}
        </div>
        {step && (
          <span
            data-testid="registration-step"
            className="flex-none px-2 text-small text-text-muted"
          >
            {t('register.stepOf', { n: number(step[0]), m: number(step[1]) })}
          </span>
        )}
      </header>
      <main className="min-h-0 flex-1 overflow-y-auto overscroll-contain px-gutter low:overflow-visible">
        <div className="mx-auto flex w-full max-w-[38rem] flex-col gap-5 py-6">{children}</div>
      </main>
      <PinnedFooter>{footer}</PinnedFooter>
    </div>
  )
}
