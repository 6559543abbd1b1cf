import { clinicApiBaseUrl } from '#core/config/runtime-config.ts'
import { apiClient } from '#core/http/api-client.ts'
import { madeFrom, statusOf } from '#core/http/failure.ts'
import type { HttpClient } from '#core/http/http-client.ts'
import { pathSegment } from '#lib/path-segment.ts'
import { fieldsOf } from '#lib/readers.ts'
import {
  type FeedbackRatings,
  type FeedbackScope,
  normalizePendingFeedback,
  type PendingFeedback,
} from './records.ts'

/** The session waits for feedback no longer: it was answered elsewhere, or is not known. */
export class FeedbackGoneError extends Error {
  override name = 'FeedbackGoneError'
}

export function createSessionFeedbackApi(clinicBase: string, http: HttpClient) {
  const sessionFeedbackBase = `${clinicBase}/v1/family/session-feedback`
  const isConfigured = () => clinicBase !== ''

  async function post(path: string, body: object): Promise<void> {
    try {
      await http.post(`${sessionFeedbackBase}/${path}`, body, { skipRefresh: true })
    } catch (failure) {
      const status = statusOf(failure)
      throw status === 404 || status === 409 ? madeFrom(failure, new FeedbackGoneError()) : failure
    }
  }

  return {
    isConfigured,

    /** Never fails: feedback that cannot be read is not asked for. */
    async pending(scope: FeedbackScope, locale: 'fa' | 'en'): Promise<PendingFeedback | null> {
      if (!isConfigured()) return null
      const reply = await http
        .get(`${sessionFeedbackBase}/pending`, { params: { ...scope, locale }, skipRefresh: true })
        .catch(() => null)
      return normalizePendingFeedback(fieldsOf(reply?.data))
    },

    async submit(scope: FeedbackScope, sessionId: string, ratings: FeedbackRatings, comment = '') {
      const said = comment.trim()
      await post(pathSegment(sessionId), { ...scope, ...ratings, ...(said && { comment: said }) })
    },

    skip: async (scope: FeedbackScope, sessionId: string) =>
      post(`${pathSegment(sessionId)}/skip`, scope),
  }
}

export const sessionFeedbackApi = createSessionFeedbackApi(clinicApiBaseUrl, apiClient)
