import type { ReactNode } from 'react'
import { createPortal } from 'react-dom'

let column: HTMLElement | null = null

/** Where the signs stand below each other: a call and a live stage may each have one. */
function columnOfSigns(): HTMLElement {
  column ??= document.body.appendChild(
    Object.assign(document.createElement('div'), {
      className:
        'pointer-events-none fixed inset-x-0 top-0 z-[calc(var(--qu-z-lock)+1)] bg-own pb-1 pt-safe-top empty:hidden',
    }),
  )
  return column
}

/** One line above everything, the lock too: nothing may hide that a microphone is open. */
export function SignOverLock({ icon, news }: { icon: ReactNode; news: readonly unknown[] }) {
  const said = news.filter(Boolean).join(' · ')
  if (!said) return null
  return createPortal(
    <p className="flex items-center justify-center gap-2 px-gutter pt-1 text-caption font-semibold text-on-dark">
      <span aria-hidden="true" className="flex-none [&_svg]:size-3.5">
        {icon}
      </span>
      {said}
    </p>,
    columnOfSigns(),
  )
}
