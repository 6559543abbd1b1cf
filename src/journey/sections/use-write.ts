import { useRef, useState } from 'react'
import type { Outcome } from '../reads-and-writes.ts'

/** One write at a time, and how the last one went wrong. */
export function useWrite() {
  const [state, setState] = useState<Outcome | 'running' | null>(null)
  const isRunning = useRef(false)

  /** Tells whether it was saved. */
  async function run(write: () => Promise<Outcome>): Promise<boolean> {
    if (isRunning.current) return false
    isRunning.current = true
    setState('running')
    const outcome = await write()
    isRunning.current = false
    setState(outcome)
    return outcome === 'saved'
  }

  return {
    run,
    busy: state === 'running',
    failure: state === 'failed' || state === 'unknown' ? state : null,
  }
}
