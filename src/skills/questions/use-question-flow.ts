import { useEffect, useMemo, useSyncExternalStore } from 'react'
import { useLatest } from '#ui/use-latest.ts'
import { useAccessLostHandler } from '../growth/persona.ts'
import { type Asking, createQuestionFlow, type QuestionSource } from './question-flow.ts'

/** Asks the questions of a source. Another `source` begins anew. */
export function useQuestionFlow<Open extends Asking, Done extends { kind: 'done' }>(
  source: QuestionSource<Open, Done>,
) {
  const onFailure = useLatest(useAccessLostHandler())
  const flow = useMemo(
    () => createQuestionFlow(source, (failure) => onFailure.current(failure)),
    [source, onFailure],
  )
  useEffect(() => {
    void flow.start()
    return flow.close
  }, [flow])
  const state = useSyncExternalStore(flow.subscribe, flow.state)
  return { ...state, flow }
}
