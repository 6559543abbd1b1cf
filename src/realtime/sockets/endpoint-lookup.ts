/*
 * Looks up the server for a conversation and turns every outcome into an Endpoint, so failures of
 * the lookup do not reach the caller as exceptions. The service call races a timer. A 403 or 404
 * becomes a refusal; other failures, the time-out among them, are logged in the words of
 * whatFailed and end in the default URL.
 */
import { statusOf } from '#core/http/failure.ts'
import { HttpError } from '#core/http/http-client.ts'
import type { Clock } from '#core/page/clock.ts'
import type { SocketLogger } from './socket-log.ts'

const LOOKUP_TIMEOUT_MS = 8000

export interface EndpointService {
  getSfuEndpoint(conversationId: string, chatType?: string): Promise<{ url?: string }>
}

/** The server that holds a conversation, or why this person is not let in. */
export type Endpoint = { url: string } | { refusal: 'noAccess' | 'notFound' }

interface LookupPage {
  clock: Clock
  log: SocketLogger
}

function whatFailed(error: unknown): string {
  const status = statusOf(error)
  // Object() turns a thrown null or undefined into an empty object, so the destructuring cannot
  // fail and the text becomes "Unknown error".
  const { message = 'Unknown error' } = Object(error) as { message?: string }
  if (status !== null && status >= 500) return `Server error fetching endpoint (${status})`
  if (message.includes('timed out')) return 'Endpoint fetch timed out'
  if (error instanceof HttpError && !error.response) return 'Network error fetching endpoint'
  return `Unknown error fetching endpoint (${message})`
}

/** Asks which server holds a conversation. Without an answer the default one has to do. */
export async function findEndpoint(
  { clock, log }: LookupPage,
  service: EndpointService,
  { conversationId, chatType }: { conversationId: string; chatType: string },
  defaultUrl: string,
): Promise<Endpoint> {
  let timer: unknown = null
  const timeout = new Promise<never>((_, reject) => {
    const late = new Error(`Endpoint fetch timed out after ${LOOKUP_TIMEOUT_MS}ms`)
    timer = clock.setTimeout(() => reject(late), LOOKUP_TIMEOUT_MS)
  })
  try {
    // The race only stops the waiting: the request itself is not cancelled, and an answer after
    // 8000 ms is ignored.
    const { url } = await Promise.race([service.getSfuEndpoint(conversationId, chatType), timeout])
    log.lifecycle(
      'chat',
      url
        ? `Using dynamic endpoint: ${url}`
        : `No dynamic endpoint returned, using default: ${defaultUrl}`,
    )
    // With || an empty url counts as missing too, in line with the log entry above.
    return { url: url || defaultUrl }
  } catch (error) {
    const status = statusOf(error)
    if (status === 403) {
      log.error('chat', `Access denied to conversation ${conversationId} (403)`)
      return { refusal: 'noAccess' }
    }
    if (status === 404) {
      log.error('chat', `Conversation not found: ${conversationId} (404)`)
      return { refusal: 'notFound' }
    }
    log.error('chat', `${whatFailed(error)}, falling back to default URL`)
    return { url: defaultUrl }
  } finally {
    clock.clearTimeout(timer)
  }
}
