import { deviceTimeZone } from '#core/time/time-zones.ts'
import { isAssistantUserId } from '#lib/messages/bot-ids.ts'
import type { ClientMeta } from '../operations/chat-v2-api.ts'

/** A direct conversation's id names both who take part in it. */
export function isAssistantConversationId(conversationId: string): boolean {
  const [kind, ...userIds] = conversationId.split(':')
  return kind === 'c' && userIds.some(isAssistantUserId)
}

const two = (value: number) => String(value).padStart(2, '0')

/** "Tomorrow at eight" means the clock on the wall of whoever writes it. */
export function buildClientMeta(now: Date): ClientMeta {
  const utcOffsetMinutes = 0 - now.getTimezoneOffset()
  const date = [now.getFullYear(), two(now.getMonth() + 1), two(now.getDate())].join('-')
  const time = [now.getHours(), now.getMinutes(), now.getSeconds()].map(two).join(':')
  const distance = Math.abs(utcOffsetMinutes)
  const offset = `${two(Math.floor(distance / 60))}:${two(distance % 60)}`
  return {
    tz: deviceTimeZone(),
    utcOffsetMinutes,
    clientTimeIso: `${date}T${time}${utcOffsetMinutes < 0 ? '-' : '+'}${offset}`,
    sentAtUtc: now.toISOString(),
  }
}
