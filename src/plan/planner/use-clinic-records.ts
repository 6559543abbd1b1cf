import { useState } from 'react'
import { deviceStorage } from '#core/page/storage.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { useLoader } from '#ui/screen/use-loader.ts'
import { planApi } from '../api/plan-api.ts'
import { familyConnectionsApi } from '../centres/family-connections-api.ts'
import { buildClinicRecords, type ClinicRecords, selectClinicRecord } from './clinic-records.ts'

/** Where the chosen centre is stored: for each person, and kept when they sign out. */
const choiceKey = (userId: string) => `quorel_plan_record:${userId}`

const readStoredPlanRecord = (userId: string) => deviceStorage.read(choiceKey(userId))
const storePlanRecord = (userId: string, key: string) => deviceStorage.write(choiceKey(userId), key)

async function loadClinicRecords(): Promise<ClinicRecords> {
  const isSamePerson = samePersonCheck()
  const centres = await familyConnectionsApi.connections()
  const hasPlans = centres.length > 0 && isSamePerson()
  return buildClinicRecords(hasPlans ? await planApi.getConnections() : [], centres)
}

/** The family's centres, read once for each visit: a plan never changes its centre under the reader. */
export function useClinicRecords(userId: string) {
  const { state, reload } = useLoader(['plan', 'records', userId], loadClinicRecords, {
    once: true,
  })
  const [choice, setChoice] = useState(() => readStoredPlanRecord(userId))
  return {
    state,
    record: state.status === 'ready' ? selectClinicRecord(state.data.records, choice) : null,
    /** Reads the centres again. A failure is the caller's to tell, and replaces nothing that is shown. */
    check: () => reload({ throwOnError: true }),
    retry: () => void reload(),
    choose(key: string) {
      setChoice(key)
      storePlanRecord(userId, key)
    },
  }
}
