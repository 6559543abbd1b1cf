import { useEffect, useReducer } from 'react'

/** What became of showing one source, whose signed address may have ended. */
export interface Recovery {
  url: string
  /** Counts the tries, each of which needs an element of its own. */
  attempt: number
  phase: 'shown' | 'recovering' | 'failed' | 'retrying'
  /** A source is recovered by itself only once, or a broken file would be asked for without end. */
  hasRecovered: boolean
}

type RecoveryStep =
  | { type: 'error'; canRecover: boolean }
  | { type: 'give up' }
  | { type: 'retry' }
  | { type: 'answer'; url: string | null }

export const firstTry = (url: string): Recovery => ({
  url,
  attempt: 0,
  phase: 'shown',
  hasRecovered: false,
})

export function afterStep(state: Recovery, step: RecoveryStep): Recovery {
  switch (step.type) {
    case 'error': {
      // The element that failed may say so more than once.
      if (state.phase !== 'shown') return state
      const recovers = step.canRecover && !state.hasRecovered
      return { ...state, phase: recovers ? 'recovering' : 'failed', hasRecovered: true }
    }
    case 'give up':
      return { ...state, phase: 'failed' }
    case 'retry':
      return { ...state, phase: 'retrying' }
    case 'answer': {
      if (state.phase === 'recovering' && !step.url) return { ...state, phase: 'failed' }
      return {
        url: step.url || state.url,
        attempt: state.attempt + 1,
        phase: 'shown',
        hasRecovered: state.phase === 'recovering',
      }
    }
  }
}

export type RecoverUrl = () => Promise<string | null>

/** What becomes of showing one source. The component must be drawn anew with each. */
export function useRecovery(source: string, onRecoverUrl: RecoverUrl | undefined) {
  const [state, step] = useReducer(afterStep, source, firstTry)
  const isAsking = state.phase === 'recovering' || state.phase === 'retrying'

  // biome-ignore lint/correctness/useExhaustiveDependencies: asked once for each failure.
  useEffect(() => {
    if (!isAsking) return undefined
    let isAwaited = true
    const answer = (url: string | null) => {
      if (isAwaited) step({ type: 'answer', url })
    }
    Promise.resolve(onRecoverUrl?.() ?? null).then(answer, () => answer(null))
    return () => {
      isAwaited = false
    }
  }, [isAsking])

  return {
    ...state,
    isAsking,
    onError: () => step({ type: 'error', canRecover: Boolean(onRecoverUrl) }),
    giveUp: () => step({ type: 'give up' }),
    retry: () => step({ type: 'retry' }),
  }
}
