import i18next from 'i18next'
import type { Clock } from '#core/page/clock.ts'
import type { SocketLike } from './socket-like.ts'

export interface ChatError {
  code?: string
  message?: string
}

export class NotConnectedError extends Error {
  override name = 'NotConnectedError'
  constructor() {
    super(i18next.t('connection.notConnected'))
  }
}

export const errorFrom = (error: ChatError | undefined, otherwise: string) =>
  new Error(error?.message || error?.code || otherwise)

interface Awaited {
  event: string
  timeoutMs: number
  errorEvent?: string
  /** Whether an error belongs to the way things go, and is to be ignored. */
  isExpected?(error: ChatError | undefined): boolean
}

/** The first payload of an event; fails with the first error event, and when the time is over. */
export function waitForEvent<Payload>(
  clock: Clock,
  socket: SocketLike,
  { event, timeoutMs, errorEvent = 'chat:error', isExpected = () => false }: Awaited,
): Promise<Payload> {
  return new Promise((resolve, reject) => {
    const settle = () => {
      clock.clearTimeout(timer)
      socket.off(event, succeed)
      socket.off(errorEvent, fail)
    }
    const succeed = (payload: Payload) => {
      settle()
      resolve(payload)
    }
    const fail = (error?: ChatError) => {
      if (isExpected(error)) return
      settle()
      reject(errorFrom(error, i18next.t('connection.actionFailed')))
    }
    const timer = clock.setTimeout(() => {
      settle()
      reject(new Error(i18next.t('connection.noAnswer', { event })))
    }, timeoutMs)
    socket.on(event, succeed)
    socket.on(errorEvent, fail)
  })
}
