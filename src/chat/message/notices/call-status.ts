import type { CallRecord } from '#core/records/call.ts'
import type { CallChip } from '#lib/messages/call-chip.ts'

/** Older messages do not name their call; the same moment then tells. */
const SAME_CALL_MS = 120_000

function isSameCall(chip: CallChip, active: CallRecord | null): boolean {
  if (!active) return false
  if (chip.callId) return active.callId === chip.callId
  const apart = Date.parse(chip.createdAt) - Date.parse(active.expiresAt ?? '')
  return Math.abs(apart) < SAME_CALL_MS
}

export interface CallStatus {
  /** A key among the texts of the timeline. */
  text:
    | 'ringing'
    | 'inProgress'
    | 'noAnswer'
    | 'missed'
    | 'declined'
    | 'declinedOwn'
    | 'cancelledOwn'
    | 'ended'
    | 'youStarted'
    | 'callerCalled'
  icon: 'call' | 'missed' | 'declined'
  isLive: boolean
  /** The reader has missed somebody. */
  isAlert: boolean
}

/** What a conversation says about one of its calls. */
export function callStatus(chip: CallChip, active: CallRecord | null, isOwn: boolean): CallStatus {
  const says = (text: CallStatus['text'], icon: CallStatus['icon'] = 'call'): CallStatus => ({
    text,
    icon,
    isLive: false,
    isAlert: icon === 'missed' && !isOwn,
  })
  switch (chip.outcome) {
    case 'missed':
      return says(isOwn ? 'noAnswer' : 'missed', 'missed')
    case 'cancelled':
      return says(isOwn ? 'cancelledOwn' : 'missed', 'missed')
    case 'declined':
      return says(isOwn ? 'declinedOwn' : 'declined', 'declined')
    case 'ended':
      return says('ended')
  }
  const state = isSameCall(chip, active) ? active?.state : undefined
  if (state === 'ringing') return { ...says('ringing'), isLive: true }
  if (state === 'accepted') return { ...says('inProgress'), isLive: true }
  return says(isOwn ? 'youStarted' : 'callerCalled')
}
