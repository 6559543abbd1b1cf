import type { NodeStatus } from '../api/records.ts'

export const statusTone = {
  achieved: 'sage',
  reported: 'sage',
  emerging: 'warning',
  lost: 'warning',
  not_yet: 'neutral',
  unknown: 'neutral',
  not_due: 'muted',
  not_applicable: 'muted',
} as const satisfies Record<NodeStatus, string>

export const isSeenStatus = (status: NodeStatus) => status === 'achieved' || status === 'reported'

const dot = (fill: string | null, stroke: string, r = 7) => ({
  fill: fill ? `var(--qu-${fill})` : 'transparent',
  stroke: `var(--qu-${stroke})`,
  strokeWidth: 2,
  r,
})

/** How a step's dot is drawn: the key, the lanes and the ladder must agree. */
export const statusDots: Record<NodeStatus, ReturnType<typeof dot>> = {
  achieved: dot('success-text', 'success-text'),
  reported: dot('success-tint', 'success'),
  emerging: dot('honey-tint', 'honey'),
  lost: dot('card', 'honey'),
  not_yet: dot('step-not-yet', 'text-faint'),
  unknown: dot('card', 'input-border'),
  not_due: dot('hairline', 'hairline', 3),
  not_applicable: dot(null, 'hairline', 6),
}

/** The box of a branch's lane, in its own units: it is scaled to the card. */
export const laneGeometry = { width: 335, height: 48, inset: 12 } as const

/** A step's point on its lane: low in the box, which leaves room for the markers, and on a slight wave. */
export function lanePoint(index: number, count: number, rightToLeft: boolean) {
  const { width, inset } = laneGeometry
  const along = inset + (index * (width - 2 * inset)) / Math.max(1, count - 1)
  return { x: rightToLeft ? width - along : along, y: 36 + 3 * Math.sin(0.9 * index) }
}
