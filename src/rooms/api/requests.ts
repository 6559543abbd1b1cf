import { apiClient } from '#core/http/api-client.ts'
import { statusOf } from '#core/http/failure.ts'
import type { HttpAnswer, HttpOptions } from '#core/http/http-client.ts'
import { pathSegment } from '#lib/path-segment.ts'
import { type Fields, fieldsOf, isRecord } from '#lib/readers.ts'

const SHARE_CARD_TIMEOUT_MS = 8000

/** Words and ids alike; each becomes one encoded segment. */
export type Path = readonly string[]

/** An empty body counts as a yes here, so a page that some proxy sent with a 200 must not pass for one. */
function bodyOf({ data }: HttpAnswer<unknown>): unknown {
  if (typeof data === 'string' && /^\s*</.test(data)) throw new Error('A web page answered')
  return data
}

/** What was asked for may have been done all the same. */
export const gotNoAnswer = (error: unknown) => statusOf(error) === null

/** The calls below one address. Each answers with the body, and rejects for an id that is no segment. */
export function requestsBelow(base: string) {
  const url = (path: Path) => [base, ...path.map(pathSegment)].join('/')
  const writing =
    (method: 'post' | 'put' | 'patch') =>
    async (path: Path, body: object = {}) =>
      fieldsOf(bodyOf(await apiClient[method](url(path), body)))
  const get = async (path: Path, options?: HttpOptions) =>
    bodyOf(await apiClient.get(url(path), options))
  return {
    get,
    post: writing('post'),
    put: writing('put'),
    patch: writing('patch'),
    remove: async (path: Path) => fieldsOf(bodyOf(await apiClient.delete(url(path)))),
    /** What a stranger may see. Their page does without it, so it never rejects. */
    shareCard: (id: string): Promise<Fields | null> =>
      get([id, 'share-card'], { skipAuth: true, timeoutMs: SHARE_CARD_TIMEOUT_MS }).then(
        (card) => (isRecord(card) ? card : null),
        () => null,
      ),
  }
}
