import { answerWithin, type Clock } from '#core/page/clock.ts'
import type { ChatV2Api } from '../operations/chat-v2-api.ts'

/** How long the catch-up waits for an answer: without one the subscription may still stand. */
const PATIENCE_MS = 2000
const LONGEST_RETRY_MS = 30_000

interface SubscriptionParts {
  clock: Clock
  api: Pick<ChatV2Api, 'isConnected' | 'subscribe' | 'unsubscribe'>
  /** Events come only from now on, though the catch-up has not waited for them. */
  onLate(): void
}

/** Asks the service for the events of a conversation, until it has agreed. */
export function createSubscription(conversationId: string, parts: SubscriptionParts) {
  const { clock, api } = parts
  /** The one subscription that counts: answers to any other are void. Null while no events are wanted. */
  let current: { isAwaited: boolean; isAgreed: boolean; over?: Promise<void> } | null = null
  let retryTimer: unknown = null

  /** The subscription is gone with its connection, or is not trusted to stand. */
  function forget(): void {
    current = null
    clock.clearTimeout(retryTimer)
  }

  function start(): void {
    forget()
    const own: NonNullable<typeof current> = { isAwaited: true, isAgreed: false }
    current = own

    async function ask(delayMs: number): Promise<void> {
      retryTimer = clock.setTimeout(
        () => void ask(Math.min(delayMs * 2, LONGEST_RETRY_MS)),
        delayMs,
      )
      const { ok } = await api.subscribe(conversationId)
      if (!ok || current !== own || own.isAgreed) return
      own.isAgreed = true
      clock.clearTimeout(retryTimer)
      if (!own.isAwaited) parts.onLate()
    }

    own.over = answerWithin(clock, PATIENCE_MS, ask(PATIENCE_MS)).then(() => {
      own.isAwaited = false
    })
  }

  return {
    start,
    forget,
    end(): void {
      if (current && api.isConnected()) api.unsubscribe(conversationId)
      forget()
    },
    isStarted: () => current !== null,
    isAwaited: () => current?.isAwaited ?? false,
    /** Settles once the service sends events, or has been waited for long enough. */
    async settled(): Promise<void> {
      while (current?.isAwaited) await current.over
    },
  }
}
