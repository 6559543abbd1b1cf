import { useState, useTransition } from 'react'
import { useSearchParams } from 'react-router'
import type { LumethOptIn } from '../api/records.ts'
import {
  isAboutWindows,
  type LumethView,
  lumethParamsFromView,
  lumethViewFromParams,
  lumethViewKey,
} from './view.ts'

export type Go = (view: LumethView, options?: { replace?: boolean }) => void

/** The view that the address names, unless a step of opting in stands before it. */
export function useLumethView() {
  const [query, setQuery] = useSearchParams()
  const [step, setStep] = useState<LumethView | null>({ name: 'checking' })
  /** The last view asked for, which may carry what the address cannot: a family's name, a host's record. */
  const [lastAsked, setLastAsked] = useState<LumethView | null>(null)
  const [isMoving, startTransition] = useTransition()

  const go: Go = (view, { replace = false } = {}) => {
    const params = lumethParamsFromView(view)
    if (!params) return setStep(view)
    const next = new URLSearchParams(params)
    // A second tap before the view has changed must not add to the history.
    setQuery(next, { replace: replace || location.search.slice(1) === String(next) })
    // In a transition, like the router's own move, or the view of the old address would show for a moment.
    startTransition(() => {
      setLastAsked(view)
      if (!isAboutWindows(view) && !isAboutWindows(linked)) setStep(null)
    })
  }

  const isChecking = step?.name === 'checking'

  function enter(optIn: LumethOptIn): void {
    if (!optIn.enabled) setStep({ name: 'intro' })
    else setStep(isChecking && step.isUnlisted ? { name: 'missing', optIn } : null)
  }

  function startOver(): void {
    setStep({ name: 'intro' })
    setQuery({ area: 'lumeth' }, { replace: true })
  }

  const linked = lumethViewFromParams(query)
  const isAsked = lastAsked !== null && lumethViewKey(lastAsked) === lumethViewKey(linked)
  const current = isAsked ? lastAsked : linked
  return {
    view: isAboutWindows(linked) ? current : (step ?? current),
    go,
    /** Until `enter` is told whether the child takes part, also while a care window is shown. */
    isChecking,
    enter,
    startOver,
    isMoving,
  }
}
