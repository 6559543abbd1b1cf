/*
 * Turns whatever a failed capture threw into a message for the person, a technical line and advice
 * on retrying. The error's name leads to a code, and the code to its text and retry strategy.
 * Unfamiliar names end at UNKNOWN_ERROR, so a caller always gets a complete answer.
 */
import { lookUp } from '#lib/look-up.ts'
import { textOf } from '#lib/readers.ts'
import { liveTexts } from '../texts.ts'

/**
 * An iosText is present only where iOS needs other words; its presence also decides the reported
 * platform.
 */
const KINDS = {
  DEVICE_NOT_FOUND: { text: 'notFound', retryStrategy: 'audio-only' },
  DEVICE_IN_USE: { text: 'inUse', iosText: 'inUseIos', retryStrategy: 'delay' },
  CONSTRAINTS_NOT_SATISFIED: { text: 'constraints', retryStrategy: 'without-exact' },
  PERMISSION_DENIED: { text: 'denied', iosText: 'deniedIos', retryStrategy: 'manual' },
  INVALID_CONSTRAINTS: { text: 'invalid', retryStrategy: 'without-exact' },
  PERMISSION_DISMISSED: { text: 'dismissed', retryStrategy: 'manual' },
  ABORTED: { text: 'aborted', retryStrategy: 'manual' },
  UNKNOWN_ERROR: { text: 'unknown', retryStrategy: 'manual' },
} as const

type Code = keyof typeof KINDS

/** What went wrong, by the name of the browser's error; older browsers have names of their own. */
const CODES: Record<string, Code> = {
  NotFoundError: 'DEVICE_NOT_FOUND',
  DevicesNotFoundError: 'DEVICE_NOT_FOUND',
  NotReadableError: 'DEVICE_IN_USE',
  TrackStartError: 'DEVICE_IN_USE',
  OverconstrainedError: 'CONSTRAINTS_NOT_SATISFIED',
  ConstraintNotSatisfiedError: 'CONSTRAINTS_NOT_SATISFIED',
  NotAllowedError: 'PERMISSION_DENIED',
  PermissionDeniedError: 'PERMISSION_DENIED',
  TypeError: 'INVALID_CONSTRAINTS',
  PermissionDismissedError: 'PERMISSION_DISMISSED',
  AbortError: 'ABORTED',
}

export interface MediaErrorInfo {
  code: Code
  userMessage: string
  technicalMessage: string
  canRetry: boolean
  retryStrategy: (typeof KINDS)[Code]['retryStrategy']
  platform: 'all' | 'ios' | 'desktop'
}

export function classifyMediaError(failure: unknown, agent = navigator.userAgent): MediaErrorInfo {
  // Object() turns null and undefined into an empty object, so reading fields cannot fail on them;
  // the name then falls back to UnknownError.
  const fields = Object(failure) as Record<string, unknown>
  const name = textOf(fields.name) || 'UnknownError'
  const code = lookUp(CODES, name) ?? 'UNKNOWN_ERROR'
  const kind = KINDS[code]
  const iosText = 'iosText' in kind && /iPhone|iPad|iPod/.test(agent) ? kind.iosText : null
  // Goes into the technical message only. With the constraint "width" that reads:
  // OverconstrainedError: Constraint "width" not satisfied - and then the browser's own message.
  const unmet =
    code === 'CONSTRAINTS_NOT_SATISFIED'
      ? `Constraint "${textOf(fields.constraint) || 'unknown'}" not satisfied - `
      : ''
  const elsewhere = code === 'PERMISSION_DISMISSED' ? 'desktop' : 'all'
  return {
    code,
    userMessage: liveTexts()(`live.media.${iosText ?? kind.text}`),
    technicalMessage: `${name}: ${unmet}${textOf(fields.message)}`,
    canRetry: code !== 'PERMISSION_DENIED',
    retryStrategy: kind.retryStrategy,
    platform: iosText ? 'ios' : elsewhere,
  }
}
