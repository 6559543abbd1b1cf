import { useRef } from 'react'
import { samePersonCheck } from '#core/session/same-person.ts'
import { checkedWrite, type Outcome } from '#lib/checked-write.ts'
import { useIsShown } from '#ui/use-is-shown.ts'
import { useOneAtATime } from '#ui/use-one-at-a-time.ts'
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

/**
 * One action at a time, of a screen or a row: `run` does nothing while another one runs.
 * `wasLeftInDoubt`: the last write of a screen that was left ended "unsure".
 */
export function useAction(wasLeftInDoubt = false) {
  const { busy, alone } = useOneAtATime()
  const isShown = useIsShown()
  const isInDoubt = useRef(false)

  const run = (work: (action: Action) => Promise<void>) =>
    alone(() => {
      const isSamePerson = samePersonCheck()
      return work({
        isSamePerson,
        isWanted: () => isShown.current && isSamePerson(),
        async checked(write, find) {
          const attempt = { isInDoubt: isInDoubt.current || wasLeftInDoubt, isSamePerson }
          const outcome = await checkedWrite(attempt, write, find, mayHaveArrived)
          isInDoubt.current = outcome.kind === 'unsure'
          return outcome
        },
      })
    })

  return { busy, run }
}
