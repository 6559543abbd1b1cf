import { useState } from 'react'
import { useOneAtATime } from '#ui/use-one-at-a-time.ts'
import type { Outcome } from '../reads-and-writes.ts'

/** One write at a time, and how the last one went wrong. */
export function useWrite() {
  const { busy, alone } = useOneAtATime()
  const [failure, setFailure] = useState<Exclude<Outcome, 'saved'> | null>(null)

  /** Tells whether it was saved. */
  async function run(write: () => Promise<Outcome>): Promise<boolean> {
    let isSaved = false
    await alone(async () => {
      setFailure(null)
      const outcome = await write()
      isSaved = outcome === 'saved'
      setFailure(outcome === 'saved' ? null : outcome)
    })
    return isSaved
  }

  return { run, busy, failure }
}
