import type { CallEnding, OutgoingCall } from '#core/records/call.ts'

type OutgoingState = OutgoingCall['state']

export const OUTGOING_STATE_LABELS = {
  calling: 'session.calling',
  ringing: 'session.ringing',
  accepted: 'outgoing.accepted',
  declined: 'session.declined',
  no_answer: 'session.noAnswer',
  cancelled: 'session.cancelled',
} as const satisfies Record<OutgoingState, string>

export const OUTGOING_TERMINAL_STATES: readonly OutgoingState[] = [
  'accepted',
  'declined',
  'no_answer',
  'cancelled',
]

/** How a call that was never answered ends for its caller. */
export const DIRECT_OUTGOING_ENDINGS = {
  declined: 'declined',
  no_answer: 'noanswer',
  cancelled: 'endedByMe',
} as const satisfies Partial<Record<OutgoingState, CallEnding['kind']>>

export const GROUP_OUTGOING_ENDINGS = {
  ...DIRECT_OUTGOING_ENDINGS,
  declined: 'nobodyJoined',
} as const

/** A subtitle that is `named` is left out when nobody's name is known. */
export const ENDED_TEXTS = {
  endedByMe: { title: 'ended.title', subtitle: 'ended.youEnded', named: false },
  endedByOther: { title: 'ended.title', subtitle: 'ended.otherEnded', named: true },
  left: { title: 'ended.title', subtitle: 'ended.left', named: false },
  noanswer: { title: 'ended.noAnswerTitle', subtitle: 'ended.noAnswerSub', named: true },
  declined: { title: 'ended.declinedTitle', subtitle: 'ended.declinedSub', named: true },
  busy: { title: 'ended.busyTitle', subtitle: 'ended.busySub', named: true },
  failed: { title: 'ended.failedTitle', subtitle: 'ended.failedSub', named: false },
  lost: { title: 'ended.lostTitle', subtitle: 'ended.lostSub', named: false },
  nobodyJoined: { title: 'session.nobodyJoined', subtitle: null, named: false },
} as const satisfies Record<CallEnding['kind'], unknown>

const colours = (background: string, text: string) => ({
  background: `var(--qu-${background})`,
  color: `var(--qu-${text})`,
})

export type AvatarColours = ReturnType<typeof colours>

const CALL_AVATAR_PALETTE = [
  colours('sage-tint', 'sage-text'),
  colours('honey-tint', 'honey-deep'),
  colours('info-tint', 'teal'),
  colours('error-tint', 'error-text'),
] as const

export const SELF_AVATAR_COLOURS = colours('cream-warm', 'text-secondary')

const hashOf = (userId: string) =>
  userId.split('').reduce((sum, unit) => (sum * 31 + unit.charCodeAt(0)) | 0, 0)

/** A person has the same colours on every device. */
export function callAvatarColours(userId: string): AvatarColours {
  const hash = hashOf(userId) >>> 0
  return CALL_AVATAR_PALETTE[hash % CALL_AVATAR_PALETTE.length] ?? CALL_AVATAR_PALETTE[0]
}

/** The twelve pairs of colours stand in the tokens. */
export function callTileBackground(userId: string): string {
  const pair = `--qu-call-tile-${Math.abs(hashOf(userId)) % 12}`
  return `linear-gradient(135deg, var(${pair}-from) 0%, var(${pair}-to) 100%)`
}
