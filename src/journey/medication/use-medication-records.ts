import { useQueryClient } from '@tanstack/react-query'
import { useMemo, useRef, useState } from 'react'
import { ownJourneyApi } from '#account/child/journey-api.ts'
import { systemClock } from '#core/page/clock.ts'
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
  const isRunning = useRef(false)
  const [busy, setBusy] = useState(false)
  const [result, setResult] = useState<Result | null>(null)

  function forget(): void {
    setResult(null)
    setLate(false)
  }

  async function run(write: () => Promise<Result>): Promise<void> {
    if (isRunning.current) return
    isRunning.current = true
    setBusy(true)
    forget()
    try {
      setResult(await write())
    } finally {
      isRunning.current = false
      setBusy(false)
    }
  }

  return { records, busy, result, isLate, run, forget }
}
