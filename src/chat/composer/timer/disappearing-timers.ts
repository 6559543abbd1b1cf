/** How long a message may stay in the conversation. */
export const disappearingTimerOptions = [
  { key: 'never', ms: undefined },
  { key: '10s', ms: 10_000 },
  { key: '30s', ms: 30_000 },
  { key: '1m', ms: 60_000 },
  { key: '10m', ms: 600_000 },
  { key: '30m', ms: 1_800_000 },
  { key: '1h', ms: 3_600_000 },
] as const

export type DisappearingTimer = (typeof disappearingTimerOptions)[number]
