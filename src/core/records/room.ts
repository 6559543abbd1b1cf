import { isRecord, numberOf, textOf } from '#lib/readers.ts'
import { apiBaseUrl } from '../config/runtime-config.ts'
import { errorBodyOf } from '../http/failure.ts'

export const ROOMS_BASE = `${apiBaseUrl}/chat-v2/rooms`

/** "center" is a centre's own room, "event" one that exists only to host one event. */
export type RoomVisibility = 'public' | 'paid' | 'center' | 'event'

export interface RoomSubscription {
  status: string
  paidUntil: string
  graceUntil: string | null
  priceToman: number | null
}

export function normaliseRoomVisibility(value: unknown): RoomVisibility {
  if (value === 'private') return 'paid'
  return value === 'paid' || value === 'center' || value === 'event' ? value : 'public'
}

/** Whole Toman, or null where nothing is to be paid. */
export function normalisePriceToman(value: unknown): number | null {
  const whole = Math.trunc(numberOf(value))
  return whole > 0 ? whole : null
}

/** A room that comes without a subscription stays without one. */
export function normaliseRoomSubscription<Room extends { subscription?: unknown }>(room: Room) {
  if (!room.subscription) return room
  const given = room.subscription as Record<string, unknown>
  const subscription: RoomSubscription = {
    status: textOf(given.status),
    paidUntil: textOf(given.paidUntil),
    graceUntil: textOf(given.graceUntil) || null,
    priceToman: normalisePriceToman(given.priceToman),
  }
  return { ...room, subscription }
}

export function withoutEventRooms<Room extends { visibility: RoomVisibility }>(rooms: Room[]) {
  return rooms.filter((room) => room.visibility !== 'event')
}

/**
 * Why the rooms service refused. Some of its answers wrap both in a `message` record. People read the message, so
 * the code in front of it goes.
 */
export function roomsErrorOf(error: unknown): { code?: string; message?: string } {
  const body = errorBodyOf(error)
  const { code, message } = isRecord(body.message) ? body.message : body
  const words = textOf(message).replace(`${textOf(code)}: `, '')
  return { code: textOf(code) || undefined, message: words || undefined }
}
