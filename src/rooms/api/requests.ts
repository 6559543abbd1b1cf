import { apiClient } from '#core/http/api-client.ts'
import { isFinalStatus, statusOf } from '#core/http/failure.ts'
import type { HttpOptions } from '#core/http/http-client.ts'
import { pathSegment } from '#lib/path-segment.ts'
import { type Fields, fieldsOf, isRecord } from '#lib/readers.ts'

const SHARE_CARD_TIMEOUT_MS = 8000

/** The parts of an address, words and ids alike; each becomes one encoded segment. */
export type Path = readonly string[]

/** Whether a read was refused for good: asking again would change nothing. */
export const isRefusal = (error: unknown) => isFinalStatus(statusOf(error))

/** The calls below one address. Each answers with the body, and rejects for an id that is no segment. */
export function requestsBelow(base: string) {
  const url = (path: Path) => [base, ...path.map(pathSegment)].join('/')
  const writing =
    (method: 'post' | 'put' | 'patch') =>
    async (path: Path, body: object = {}) =>
      fieldsOf((await apiClient[method](url(path), body)).data)
  const get = async (path: Path, options?: HttpOptions) =>
    (await apiClient.get(url(path), options)).data
  return {
    get,
    post: writing('post'),
    put: writing('put'),
    patch: writing('patch'),
    remove: async (path: Path) => fieldsOf((await apiClient.delete(url(path))).data),
    /** What a stranger may see of a room or an event. The page does without it, so this never rejects. */
    shareCard: (id: string): Promise<Fields | null> =>
      get([id, 'share-card'], { skipAuth: true, timeoutMs: SHARE_CARD_TIMEOUT_MS }).then(
        (card) => (isRecord(card) ? card : null),
        () => null,
      ),
  }
}
