import { useQueryClient } from '@tanstack/react-query'
import { useMemo, useRef, useState } from 'react'
import { journeyApi } from '#account/child/journey-api.ts'
import { createMedicationRecords } from './medication-records.ts'

export function useMedicationRecords(personId: string) {
  const cache = useQueryClient()
  return useMemo(() => createMedicationRecords(journeyApi, cache, personId), [cache, personId])
}

/** One write at a time, and what became of the last. */
export function useWrite<Result>() {
  const isRunning = useRef(false)
  const [busy, setBusy] = useState(false)
  const [result, setResult] = useState<Result | null>(null)

  async function run(write: () => Promise<Result>): Promise<void> {
    if (isRunning.current) return
    isRunning.current = true
    setBusy(true)
    setResult(null)
    try {
      setResult(await write())
    } finally {
      isRunning.current = false
      setBusy(false)
    }
  }

  return { busy, result, run, forget: () => setResult(null) }
}
