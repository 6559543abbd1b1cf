import { CircleAlert } from 'lucide-react'
import type { ReactNode } from 'react'
import { Notice } from '../status/Notice.tsx'
import { MutedText, ScreenTitle } from '../text/StyledText.tsx'

interface ErrorPanelProps {
  title: string
  body: string
  detailsLabel: string
  message: string
  support: string
  actions: ReactNode
}

/** What stands in place of a screen that failed: what happened, what is safe, and ways on. */
export function ErrorPanel(props: ErrorPanelProps) {
  const { title, body, detailsLabel, message, support, actions } = props
  return (
    <main className="flex min-h-screen flex-col items-center justify-center px-6 py-10 text-center">
      <div className="flex w-full max-w-[30rem] flex-col items-center gap-4">
        <span className="grid size-14 place-items-center rounded-card bg-error-tint text-error-text">
          <CircleAlert aria-hidden="true" size={26} />
        </span>
        <ScreenTitle>{title}</ScreenTitle>
        <p className="max-w-[36ch] text-text-secondary">{body}</p>
        <MutedText className="mt-2 font-semibold">{detailsLabel}</MutedText>
        <Notice
          tone="error"
          role="alert"
          dir="ltr"
          icon={null}
          className="w-full font-mono [overflow-wrap:anywhere]"
        >
          {message}
        </Notice>
        <div className="flex w-full flex-col gap-2 small:flex-row small:justify-center">
          {actions}
        </div>
        <MutedText>{support}</MutedText>
      </div>
    </main>
  )
}
