import type { ReactNode } from 'react'
import { createPortal } from 'react-dom'

/** One line above everything, the lock too: nothing may hide that a microphone is open. */
export function SignOverLock({ icon, news }: { icon: ReactNode; news: readonly unknown[] }) {
  const said = news.filter(Boolean).join(' · ')
  if (!said) return null
  return createPortal(
    <p className="pointer-events-none fixed inset-x-0 top-0 z-[calc(var(--qu-z-lock)+1)] flex items-center justify-center gap-2 bg-own px-gutter pb-1 pt-[calc(var(--qu-safe-top)+0.25rem)] text-caption font-semibold text-on-dark">
      <span aria-hidden="true" className="flex-none [&_svg]:size-3.5">
        {icon}
      </span>
      {said}
    </p>,
    document.body,
  )
}
