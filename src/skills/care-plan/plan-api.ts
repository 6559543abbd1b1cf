/*
 * Wires the plan client to the real HTTP client, clock, same-person check and file deletion once,
 * at import, and exports its two halves.
 */
import { planApiBaseUrl } from '#core/config/runtime-config.ts'
import { apiClient } from '#core/http/api-client.ts'
import { systemClock } from '#core/page/clock.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { deleteEvidenceObject } from './evidence-files.ts'
import { createPlanClient } from './plan-client.ts'

export const { carePlanItems, evidenceApi } = createPlanClient(planApiBaseUrl, apiClient, {
  clock: systemClock,
  samePersonCheck,
  deleteEvidenceObject,
})
