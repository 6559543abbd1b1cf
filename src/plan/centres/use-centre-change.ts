import { useQueryClient } from '@tanstack/react-query'
import { useRef, useState } from 'react'
import { isFinalStatus, statusOf } from '#core/http/failure.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { checkedWrite } from '#lib/checked-write.ts'
import type { CentreChange } from './changes.ts'
import { FamilyConnectionError, FamilyRequestCapError } from './errors.ts'

const mayHaveArrived = (failure: unknown) =>
  !(failure instanceof FamilyConnectionError || failure instanceof FamilyRequestCapError) &&
  !isFinalStatus(statusOf(failure))

/** For one button. `onFailure` also hears, with null, that a new attempt begins. */
export function useCentreChange(onDone: () => void, onFailure: (failure: unknown) => void) {
  const cache = useQueryClient()
  const [isBusy, setBusy] = useState(false)
  const isInDoubt = useRef(false)

  async function run({ write, isMade, touches }: CentreChange) {
    const isSamePerson = samePersonCheck()
    setBusy(true)
    onFailure(null)
    const outcome = await checkedWrite(
      { isInDoubt: isInDoubt.current, isSamePerson },
      write,
      async () => (await isMade()) || null,
      mayHaveArrived,
    )
    if (!isSamePerson()) return
    isInDoubt.current = outcome.kind === 'unsure'
    // Also after a failure: the list that was acted on may be out of date.
    const reading = Promise.all(touches.map((queryKey) => cache.invalidateQueries({ queryKey })))
    if (outcome.kind === 'saved') {
      onDone()
      // What has been done is not offered again meanwhile.
      await reading
    } else onFailure(outcome.failure)
    setBusy(false)
  }

  return { isBusy, run }
}
