import { withoutDirectionOverrides } from '../direction-overrides.ts'
import { textOf } from '../readers.ts'

/**
 * A call leaves a message in its conversation: this marker, then the call as JSON. The caller's device
 * writes it when the call begins, and again when it is over.
 */
export const CALL_CHIP_MARKER = '\u0001rizid-call\u0001'

const OUTCOMES = ['missed', 'declined', 'cancelled', 'ended'] as const
export type CallOutcome = (typeof OUTCOMES)[number]

export interface CallChip {
  v: number
  roomId: string
  callId?: string
  callType: 'voice' | 'video'
  callerId: string
  callerName: string
  createdAt: string
  expiresAt?: string
  /** None while the call is going on. */
  outcome?: CallOutcome
  endedAt?: string
}

export function buildCallChipBody(chip: Omit<CallChip, 'v'>): string {
  return CALL_CHIP_MARKER + JSON.stringify({ v: 1, ...chip })
}

/** The call that a message tells of, or null for any other message. */
export function parseCallChip(text: string | null | undefined): CallChip | null {
  if (!text?.startsWith(CALL_CHIP_MARKER)) return null
  let fields: Record<string, unknown>
  try {
    fields = Object(JSON.parse(text.slice(CALL_CHIP_MARKER.length)))
  } catch {
    return null
  }
  const { v, roomId, callId, callType, expiresAt, endedAt } = fields
  if (typeof roomId !== 'string' || !roomId) return null
  const outcome = OUTCOMES.find((one) => one === fields.outcome)
  return {
    v: typeof v === 'number' ? v : 1,
    roomId,
    ...(textOf(callId) && { callId: textOf(callId) }),
    callType: callType === 'voice' ? 'voice' : 'video',
    callerId: textOf(fields.callerId),
    callerName: withoutDirectionOverrides(textOf(fields.callerName)),
    createdAt: textOf(fields.createdAt),
    ...(typeof expiresAt === 'string' && { expiresAt }),
    ...(outcome && { outcome }),
    ...(typeof endedAt === 'string' && { endedAt }),
  }
}

const LABELS = {
  voice: { made: 'Voice call', missed: 'Missed voice call' },
  video: { made: 'Video call', missed: 'Missed video call' },
  unknown: { made: 'Call', missed: 'Missed call' },
} as const

/** The English name of a call, as the service gives it, too. Null for any other message. */
export function callChipPreviewLabel(text: string | null | undefined) {
  if (!text?.startsWith(CALL_CHIP_MARKER)) return null
  const chip = parseCallChip(text)
  // The service cuts long previews, which leaves half a record.
  const type = chip?.callType ?? /"callType"\s*:\s*"(voice|video)"/.exec(text)?.[1] ?? 'unknown'
  const outcome =
    chip?.outcome ?? /"outcome"\s*:\s*"(missed|declined|cancelled|ended)"/.exec(text)?.[1]
  const isMissed = outcome === 'missed' || outcome === 'cancelled'
  return LABELS[type as keyof typeof LABELS][isMissed ? 'missed' : 'made']
}

/** Whether a preview, as the service gives it, tells that somebody is calling. */
export function isCallBeginning(preview: string | undefined): boolean {
  const label = callChipPreviewLabel(preview) ?? preview
  return Object.values(LABELS).some(({ made }) => made === label)
}
