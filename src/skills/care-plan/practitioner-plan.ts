/*
 * Reads a child's plan and adds tasks to it through the HTTP client it is given, so that a test
 * can pass a scripted one. A reply is normalised before the caller gets it, and a refusal for
 * read-only access becomes an error class of its own.
 */
import { planApiBaseUrl } from '#core/config/runtime-config.ts'
import { apiClient } from '#core/http/api-client.ts'
import { madeFrom, serverCodeOf, statusOf } from '#core/http/failure.ts'
import type { HttpClient } from '#core/http/http-client.ts'
import { careWriteKey, childPlanAddress, readCarePlan } from './plan-client.ts'
import { type CarePlanItem, normaliseCarePlanItem } from './records.ts'

const READ_ONLY = 'care_level_read_only'

/** The access that the family gave does not reach as far as giving tasks. */
export class CareLevelReadOnlyError extends Error {
  override name = 'CareLevelReadOnlyError'
  override message = READ_ONLY
}

export interface Assignment {
  nodeKey: string
  toolId: string
  title: string
  dueAt?: string
  instructions?: string
}

export function createPractitionerCarePlan(base: string, http: HttpClient) {
  return {
    list: async (childRef: string) => readCarePlan(http, childPlanAddress(base, childRef)),

    async assign(childRef: string, assignment: Assignment, eventId: string): Promise<CarePlanItem> {
      const address = `${childPlanAddress(base, childRef)}/items`
      const reply = await http.post(address, assignment, careWriteKey(eventId)).catch((failure) => {
        // With a status other than 403 this is false, which never equals READ_ONLY, so the failure
        // goes on as it came.
        const code = statusOf(failure) === 403 && serverCodeOf(failure, ['code', 'error'])
        throw code === READ_ONLY ? madeFrom(failure, new CareLevelReadOnlyError()) : failure
      })
      const item = normaliseCarePlanItem(reply.data)
      // A success status is not enough: a 201 with `{}` has no id and no status, and normalises to
      // null.
      if (!item) throw new Error('plan: assign returned no item')
      return item
    },
  }
}

export const practitionerCarePlanItems = createPractitionerCarePlan(planApiBaseUrl, apiClient)
