import type { Clock } from '#core/page/clock.ts'
import type { ChatMessage } from '#core/records/message.ts'
import { sentAt } from './ordered-messages.ts'

export interface ServiceClock extends Clock {
  /** What this device's clock shows at a time of the service. */
  onDevice(time: string): number
  /** A live message has arrived: as soon as it was written, but for its way here. */
  hear(message: ChatMessage): void
  /** These were read with a question of that time, and so none of them was over then. */
  check(messages: readonly ChatMessage[], askedAt: number): void
}

/**
 * The time at the chat service, as far as its messages tell. The clocks of ordinary devices are half a
 * minute off, which is as long as some messages last.
 */
export function createServiceClock(device: Clock): ServiceClock {
  let aheadMs: number | null = null
  const ageOf = (message: ChatMessage) => device.now() - sentAt(message)
  return {
    ...device,
    now: () => device.now() - (aheadMs ?? 0),
    onDevice: (time) => Date.parse(time) + (aheadMs ?? 0),
    hear(message) {
      aheadMs = Math.min(aheadMs ?? Number.POSITIVE_INFINITY, ageOf(message))
    },
    check(messages, askedAt) {
      for (const message of messages) {
        if (Date.parse(message.expiresAt ?? '') <= askedAt) aheadMs = ageOf(message)
      }
    },
  }
}
