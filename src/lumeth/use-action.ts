import { useEffect, useRef, useState } from 'react'
import { samePersonCheck } from '#core/session/same-person.ts'
import { checkedWrite, type Outcome } from '#lib/checked-write.ts'
import { mayHaveArrived } from './api/errors.ts'

export interface Action {
  /** The screen is still shown to whoever began: ask before a move to another view. */
  isWanted(): boolean
  /** Ask before a toast, and between two calls. */
  isSamePerson(): boolean
  /**
   * Writes at most once. Where no answer comes, `find` reads what the write would have left behind,
   * and null for nothing. Where that fails as well the outcome is "unsure", and the next write of
   * this screen looks before it is sent.
   */
  checked<Result>(
    write: () => Promise<Result>,
    find: () => Promise<Result | null>,
  ): Promise<Outcome<Result>>
}

/** One action at a time, of a screen or a row: `run` does nothing while another one runs. */
export function useAction() {
  const [busy, setBusy] = useState(false)
  // Two taps in one frame both see the state as it was.
  const now = useRef({ isRunning: false, isShown: false, isInDoubt: false }).current
  useEffect(() => {
    now.isShown = true
    return () => {
      now.isShown = false
    }
  }, [now])

  async function run(work: (action: Action) => Promise<void>): Promise<void> {
    if (now.isRunning) return
    now.isRunning = true
    setBusy(true)
    const isSamePerson = samePersonCheck()
    try {
      await work({
        isSamePerson,
        isWanted: () => now.isShown && isSamePerson(),
        async checked(write, find) {
          const attempt = { isInDoubt: now.isInDoubt, isSamePerson }
          const outcome = await checkedWrite(attempt, write, find, mayHaveArrived)
          now.isInDoubt = outcome.kind === 'unsure'
          return outcome
        },
      })
    } finally {
      now.isRunning = false
      setBusy(false)
    }
  }

  return { busy, run }
}
