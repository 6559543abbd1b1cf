import { useQueryClient } from '@tanstack/react-query'
import { useMemo } from 'react'
import { ownJourneyApi } from '#account/child/journey-api.ts'
import { createMedicationRecords } from './medication-records.ts'

export function useMedicationRecords(personId: string) {
  const cache = useQueryClient()
  return useMemo(() => createMedicationRecords(ownJourneyApi(), cache, personId), [cache, personId])
}
