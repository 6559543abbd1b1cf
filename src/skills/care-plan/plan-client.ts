import { childRefFor } from '#account/child/records.ts'
import { statusOf } from '#core/http/failure.ts'
import type { HttpClient } from '#core/http/http-client.ts'
import type { Clock } from '#core/page/clock.ts'
import { pathSegment } from '#lib/path-segment.ts'
import { fieldsOf, listOf } from '#lib/readers.ts'
import { idempotencyHeader } from '#lib/write-ids.ts'
import {
  type CarePlanItem,
  type EvidenceKind,
  type EvidencePiece,
  normaliseCarePlanItem,
  normaliseEvidencePiece,
} from './records.ts'

export const childPlanAddress = (base: string, childRef: string) =>
  `${base}/v1/children/${pathSegment(childRef)}/plan`

/** By this key the service counts a write about a task and its repetition as one. */
export const careWriteKey = (eventId: string) => idempotencyHeader(`app_care_${eventId}`)

/** For `catch`: makes null of a failure with this status, which says that there is nothing. */
const nullOn = (status: number) => (failure: unknown) => {
  if (statusOf(failure) === status) return null
  throw failure
}

/** A child's tasks, read alike by family and practitioner. A child who was never given one has no plan. */
export async function readCarePlan(
  http: HttpClient,
  address: string,
  origin: CarePlanItem['origin'] = 'practitioner',
): Promise<CarePlanItem[]> {
  const reply = await http.get(address, { params: { origin } }).catch(nullOn(404))
  return listOf(fieldsOf(reply?.data).items, normaliseCarePlanItem)
}

export interface PlanClientPage {
  clock: Clock
  /** Keeps a second call from going out under the token of the next person on this device. */
  samePersonCheck(): () => boolean
  deleteEvidenceObject(objectId: string): Promise<void>
}

export function createPlanClient(base: string, http: HttpClient, page: PlanClientPage) {
  /** Sends once more what got no answer: the service counts both as one. */
  async function repeated<Answer>(send: (isSamePerson: () => boolean) => Promise<Answer>) {
    const isSamePerson = page.samePersonCheck()
    return send(isSamePerson).catch((failure) => {
      const status = statusOf(failure)
      if ((status !== null && status < 500) || !isSamePerson()) throw failure
      return send(isSamePerson)
    })
  }

  const item = (childRef: string, itemId: string) =>
    `${childPlanAddress(base, childRef)}/items/${pathSegment(itemId)}`
  const piece = (childRef: string, itemId: string, objectId: string) =>
    `${item(childRef, itemId)}/evidence/${pathSegment(objectId)}`

  const carePlanItems = {
    list: async (personId: string, origin?: CarePlanItem['origin']) =>
      readCarePlan(http, childPlanAddress(base, childRefFor(personId)), origin),

    /** Null when the task was done already, or the service does not say how it stands now. */
    async complete(
      personId: string,
      itemId: string,
      note: string,
      eventId: string,
    ): Promise<CarePlanItem | null> {
      const address = `${item(childRefFor(personId), itemId)}:complete`
      const body = note.trim() ? { note: note.trim() } : {}
      const reply = await repeated(() => http.post(address, body, careWriteKey(eventId))).catch(
        nullOn(409),
      )
      return normaliseCarePlanItem(reply?.data)
    },
  }

  const evidenceApi = {
    async list(childRef: string, itemId: string): Promise<EvidencePiece[]> {
      const tasks = await readCarePlan(http, childPlanAddress(base, childRef))
      return tasks.find(({ id }) => id === itemId)?.evidence ?? []
    },

    async attach(
      childRef: string,
      itemId: string,
      objectId: string,
      kind: EvidenceKind,
      eventId: string,
    ): Promise<EvidencePiece> {
      const key = idempotencyHeader(`app_evidence_${eventId}`)
      const reply = await http.post(`${item(childRef, itemId)}/evidence`, { objectId, kind }, key)
      const uploadedAt = new Date(page.clock.now()).toISOString()
      return normaliseEvidencePiece(reply.data) ?? { objectId, kind, uploadedAt, seenAt: null }
    },

    /** Once the piece is off its task, no button is left to delete its file. */
    remove: (childRef: string, itemId: string, objectId: string): Promise<void> =>
      repeated(async (isSamePerson) => {
        await http.delete(piece(childRef, itemId, objectId)).catch(nullOn(404))
        if (isSamePerson()) await page.deleteEvidenceObject(objectId)
      }),

    async markSeen(childRef: string, itemId: string, objectId: string): Promise<void> {
      await http.post(`${piece(childRef, itemId, objectId)}:seen`)
    },
  }

  return { carePlanItems, evidenceApi }
}
