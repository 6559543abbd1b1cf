import { useQueryClient } from '@tanstack/react-query'
import { useMemo, useState } from 'react'
import { ownJourneyApi } from '#account/child/journey-api.ts'
import { systemClock } from '#core/page/clock.ts'
import { useOneAtATime } from '#ui/use-one-at-a-time.ts'
import { createMedicationRecords } from './medication-records.ts'

/** A child's medicines for one screen: one write at a time, and what became of the last. */
export function useMedicationRecords<Result>(personId: string) {
  const cache = useQueryClient()
  /** Whatever the result says, the write has arrived since. */
  const [isLate, setLate] = useState(false)
  const records = useMemo(
    () =>
      createMedicationRecords(ownJourneyApi(), cache, personId, systemClock, () => setLate(true)),
    [cache, personId],
  )
  const { busy, alone } = useOneAtATime()
  const [result, setResult] = useState<Result | null>(null)

  function forget(): void {
    setResult(null)
    setLate(false)
  }

  const run = (write: () => Promise<Result>) =>
    alone(async () => {
      forget()
      setResult(await write())
    })

  return { records, busy, result, isLate, run, forget }
}
