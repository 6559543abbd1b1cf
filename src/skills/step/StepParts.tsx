import { Check } from 'lucide-react'
import type { ReactNode } from 'react'
import { bringIntoView } from '#ui/screen/bring-into-view.ts'
import { Notice } from '#ui/status/Notice.tsx'

export const stepHeadingClass = 'font-bold leading-tight text-heading'

export function StepSection({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="flex flex-col gap-2">
      <h3 className={stepHeadingClass}>{title}</h3>
      {children}
    </section>
  )
}

/** Comes into view, and with it the button that is to be pressed again: pinned, or right below. */
export function StepWarning({ children }: { children: ReactNode }) {
  return (
    <Notice ref={bringIntoView} tone="warning" role="alert" className="scroll-mb-20">
      {children}
    </Notice>
  )
}

export const optionCardClass = (isChosen = false) =>
  `flex w-full gap-3 rounded-field border px-3.5 py-2.5 text-start transition-colors duration-fast ${isChosen ? 'border-sage-text bg-sage-tint' : 'border-hairline'}`

interface OptionTextProps {
  title: string
  children: ReactNode
}

export function OptionText({ title, children }: OptionTextProps) {
  return (
    <span className="grid min-w-0 flex-1 gap-0.5 [overflow-wrap:anywhere]">
      <span className="font-semibold leading-tight text-heading">
        <bdi>{title}</bdi>
      </span>
      {children}
    </span>
  )
}

/** Round where one option is chosen, square where several may be. */
export function OptionTick({ isChosen, square }: { isChosen: boolean; square?: boolean }) {
  return (
    <span
      aria-hidden="true"
      className={`grid size-6 flex-none place-items-center border-[1.5px] text-on-dark ${square ? 'rounded-tail' : 'rounded-pill'} ${isChosen ? 'border-teal bg-teal' : 'border-input-border'}`}
    >
      {isChosen && <Check size={16} strokeWidth={2.6} />}
    </span>
  )
}
