import { CircleAlert } from 'lucide-react'
import type { ReactNode } from 'react'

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
        <span className="grid size-14 place-items-center rounded-card bg-error-tint text-error">
          <CircleAlert aria-hidden="true" size={28} strokeWidth={1.8} />
        </span>
        <h1 className="text-title font-bold text-heading">{title}</h1>
        <p className="max-w-[36ch] text-text-secondary">{body}</p>
        <p className="mt-2 text-small font-semibold text-text-muted">{detailsLabel}</p>
        <p
          role="alert"
          dir="ltr"
          className="w-full rounded-field border border-error-border bg-error-tint p-3 font-mono text-small text-error-text [overflow-wrap:anywhere]"
        >
          {message}
        </p>
        <div className="flex w-full flex-col gap-2 small:flex-row small:justify-center">
          {actions}
        </div>
        <p className="text-small text-text-muted">{support}</p>
      </div>
    </main>
  )
}
