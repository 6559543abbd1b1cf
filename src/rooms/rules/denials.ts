import { errorBodyOf } from '#core/http/failure.ts'
import { lookUp } from '#lib/look-up.ts'
import { fieldsOf, numberOrNull, oneOf } from '#lib/readers.ts'

type Code = string | null | undefined

const ROOM_DENIALS = [
  'ROOM_PRIVATE',
  'ROOM_BLOCKED',
  'ROOM_NOT_FOUND',
  'ROOM_CHAT_DISABLED',
  'ROOM_PAYMENT_REQUIRED',
  'ROOM_BILLING_UNAVAILABLE',
  'amount_below_gateway_minimum',
  'gateway_limit_exceeded',
] as const

export function roomDenialKey(code: Code) {
  const denial = oneOf(ROOM_DENIALS, code)
  return denial && (`denial.${denial}` as const)
}

const EVENT_DENIALS = [
  'payment_required',
  'capacity_full',
  'already_registered',
  'not_registered',
  'event_not_found',
  'billing_unavailable',
  'paid_but_full',
  'paid_but_closed',
] as const

const EVENT_DENIAL_ALIASES = {
  room_payment_required: 'payment_required',
  insufficient_credits: 'payment_required',
  event_full: 'capacity_full',
  full: 'capacity_full',
  capacity_reached: 'capacity_full',
  not_found: 'event_not_found',
  event_billing_unavailable: 'billing_unavailable',
  room_billing_unavailable: 'billing_unavailable',
} as const

/**
 * The codes of events come in capitals or in small letters, unlike those of rooms. An event is refused with either:
 * its room may have banned somebody.
 */
export function eventDenialKey(code: Code) {
  const word = code?.toLowerCase()
  const denial = oneOf(EVENT_DENIALS, word) ?? lookUp(EVENT_DENIAL_ALIASES, word)
  return denial ? (`eventDenial.${denial}` as const) : roomDenialKey(code)
}

export function isAppealRefusal(code: Code) {
  return code === 'APPEAL_PENDING' || code === 'APPEAL_LIMIT' || code === 'APPEAL_COOLDOWN'
}

export function retryAfterSecondsOf(error: unknown): number | null {
  const body = errorBodyOf(error)
  const seconds =
    numberOrNull(body.retryAfterSeconds) ?? numberOrNull(fieldsOf(body.message).retryAfterSeconds)
  return seconds !== null && seconds > 0 ? seconds : null
}

/** A refusal that names no wait counts as one of a minute. */
export function appealWaitText(seconds: number | null) {
  const minutes = Math.max(1, Math.ceil((seconds ?? 0) / 60))
  return minutes < 60
    ? ({ unit: 'minutes', value: minutes } as const)
    : ({ unit: 'hours', value: Math.round(minutes / 60) } as const)
}

export function canRequestReview(appeal: { state: string } | null | undefined): boolean {
  return appeal?.state !== 'new'
}
