import type { ChatMessage } from '#core/records/message.ts'
import { ASSISTANT_UID } from '#lib/messages/bot-ids.ts'
import type { ActiveActor } from '#realtime/chat/use-chat-activity.ts'
import type { ServiceClock } from '#realtime/messages/service-clock.ts'

const INTERRUPTED_AFTER_MS = 40_000
const THINKS_FOR_MS = 90_000

interface Unanswered {
  messageId: string
  /** By this device's clock. */
  writtenAt: number
}

/** The person's last word, while nobody has said anything since. */
export function unansweredMessage(
  messages: readonly ChatMessage[],
  userId: string | null,
  clock: Pick<ServiceClock, 'onDevice'>,
): Unanswered | null {
  const newest = messages[messages.length - 1]
  if (!newest || !userId || newest.senderId !== userId) return null
  const writtenAt = clock.onDevice(newest.createdAt)
  return Number.isNaN(writtenAt) ? null : { messageId: newest._id, writtenAt }
}

/** Whether an answer is so late that none will come by itself any more. */
export function isInterrupted({ writtenAt }: Unanswered, retriedAt: number, now: number): boolean {
  return now - Math.max(writtenAt, retriedAt) >= INTERRUPTED_AFTER_MS
}

/** What practitioners see, whom the assistant does not tell what it does: for a while it surely thinks. */
export function supposedThinking(unanswered: Unanswered | null, now: number): ActiveActor | null {
  if (!unanswered || now - unanswered.writtenAt > THINKS_FOR_MS) return null
  const since = Math.min(unanswered.writtenAt, now)
  return { userId: ASSISTANT_UID, kind: 'thinking', since }
}
