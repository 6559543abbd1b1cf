import { planApiBaseUrl } from '#core/config/runtime-config.ts'
import { apiClient } from '#core/http/api-client.ts'
import type { HttpClient } from '#core/http/http-client.ts'
import { pathSegment } from '#lib/path-segment.ts'
import { fieldsOf, listOf } from '#lib/readers.ts'
import { idempotencyHeader } from '#lib/write-ids.ts'
import {
  mapPlanError,
  PlanDescriptorError,
  PlanRefusedError,
  PlanUnavailableError,
} from './errors.ts'
import { parseJoinDescriptor } from './join-descriptor.ts'
import {
  normalizeAgendaDay,
  normalizeAgendaStep,
  normalizeEvidenceLink,
  normalizeHorizon,
  normalizePlanConnection,
  normalizeStepProgress,
  normalizeUploadTicket,
  type PlanRef,
} from './records.ts'

export function createPlanApi(base: string, http: HttpClient) {
  const step = (stepId: string) => `${base}/v1/steps/${pathSegment(stepId)}`
  const planPersonPath = ({ subjectRef }: PlanRef, suffix: string) =>
    `${base}/v1/persons/${pathSegment(subjectRef)}/${suffix}`

  async function readAbout(ref: PlanRef, suffix: string, range?: { from: string; to: string }) {
    const params = { ownerRef: ref.ownerRef, ...range }
    return (await http.get(planPersonPath(ref, suffix), { params })).data
  }

  const write = async (address: string, body?: object, key?: string) =>
    (await http.post(address, body, idempotencyHeader(key)).catch(mapPlanError)).data

  return {
    getConnections: async () =>
      listOf((await http.get(`${base}/v1/connections`)).data, normalizePlanConnection),

    getAgenda: async (ref: PlanRef, from: string, to: string) =>
      listOf(await readAbout(ref, 'agenda', { from, to }), normalizeAgendaStep),

    getAgendaDays: async (ref: PlanRef, from: string, to: string) =>
      listOf(await readAbout(ref, 'agenda-days', { from, to }), normalizeAgendaDay),

    getHorizon: async (ref: PlanRef) => normalizeHorizon(await readAbout(ref, 'horizon')),

    /** Newest first. */
    getProgress: async (stepId: string) =>
      listOf((await http.get(`${step(stepId)}/progress`)).data, normalizeStepProgress),

    async recordProgress(
      stepId: string,
      entry: { note?: string; attachmentRefs?: readonly string[] },
      key?: string,
    ): Promise<void> {
      const note = entry.note?.trim()
      const { attachmentRefs = [] } = entry
      const body = { ...(note && { note }), ...(attachmentRefs.length > 0 && { attachmentRefs }) }
      await write(`${step(stepId)}/progress`, body, key)
    },

    async startEvidence(
      stepId: string,
      file: { contentType: string; size: number; filename: string },
      key?: string,
    ) {
      const ticket = normalizeUploadTicket(await write(`${step(stepId)}/evidence`, file, key))
      if (!ticket) throw new PlanUnavailableError('evidence_unavailable')
      return ticket
    },

    async completeEvidence(stepId: string, attachmentId: string): Promise<void> {
      await write(`${step(stepId)}/evidence/${pathSegment(attachmentId)}:complete`)
    },

    async openEvidence(stepId: string, progressId: string, attachmentId: string) {
      const entry = `${step(stepId)}/progress/${pathSegment(progressId)}`
      const reply = await http
        .get(`${entry}/evidence/${pathSegment(attachmentId)}`)
        .catch(mapPlanError)
      const link = normalizeEvidenceLink(reply.data)
      if (!link) throw new PlanRefusedError(404, 'evidence_not_found')
      return link
    },

    async join(stepId: string) {
      const place = parseJoinDescriptor(fieldsOf(await write(`${step(stepId)}:join`)).descriptor)
      if (!place) throw new PlanDescriptorError()
      return place
    },
  }
}

export const planApi = createPlanApi(planApiBaseUrl, apiClient)
