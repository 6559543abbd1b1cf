import type { BranchOverview, NodeState, NodeStatus } from '../api/records.ts'
import { useGrowthText } from '../growth/growth-text.ts'
import { HereMarkerIcon } from '../growth/Marks.tsx'
import { counted, type Digits, type GrowthText } from '../growth/sentences.ts'
import { laneGeometry, lanePoint, statusDots } from '../growth/status.ts'

const lanePinScale = 1.3
/** From one full dot's centre to the next: any closer, and they would touch. */
const DOT_ROOM = 19

interface BranchLaneProps {
  steps: readonly NodeState[]
  branch: Pick<BranchOverview, 'reachedNode' | 'nextNode'>
  rtl: boolean
  /** Nothing is known yet: only the way itself is drawn. */
  dashed?: boolean
  pin?: boolean
}

/** A whole branch at a glance: one dot a step, green as far as the child has come. */
export function BranchLane({ steps, branch, rtl, dashed = false, pin = true }: BranchLaneProps) {
  const { t, digits } = useGrowthText()
  const { width, height, inset } = laneGeometry
  const count = Math.max(steps.length, 2)
  const at = (index: number) => lanePoint(index, count, rtl)
  const through = (last: number) =>
    Array.from({ length: last + 1 }, (_, index) => at(index))
      .map(({ x, y }) => `${x.toFixed(1)},${y.toFixed(1)}`)
      .join(' ')
  const drawing = {
    viewBox: `0 0 ${width} ${height}`,
    fill: 'none',
    strokeWidth: 3,
    strokeLinecap: 'round',
    strokeLinejoin: 'round',
  } as const
  const way = <polyline className="stroke-hairline" points={through(count - 1)} />

  // The top of the box is the markers' room. Without any, it slides under the text above.
  const look = 'pointer-events-none mb-2 block w-full overflow-visible'
  if (dashed) {
    return (
      <svg {...drawing} aria-hidden="true" strokeDasharray="2 6" className={`${look} -mt-[6%]`}>
        {way}
      </svg>
    )
  }

  const reached = steps.findIndex(({ key }) => key === branch.reachedNode)
  const next = steps.findIndex(({ key }) => key === branch.nextNode)
  const hasPin = pin && reached >= 0
  const shrink = Math.min(1, (width - 2 * inset) / (count - 1) / DOT_ROOM)
  return (
    <svg
      {...drawing}
      role="img"
      aria-label={laneInWords(t, digits, steps, hasPin ? steps[reached] : undefined)}
      className={`${look} ${hasPin || next >= 0 ? 'mt-1.5' : '-mt-[5%]'}`}
    >
      {way}
      {reached > 0 && <polyline className="stroke-success" points={through(reached)} />}
      {steps.map(({ key, status }, index) => {
        const { x, y } = at(index)
        const dot = statusDots[status]
        return (
          <circle
            key={key}
            {...dot}
            cx={x}
            cy={y}
            r={Math.min(dot.r, statusDots.achieved.r * shrink)}
            strokeWidth={Math.max(1, dot.strokeWidth * shrink)}
          />
        )
      })}
      {hasPin && (
        <HereMarkerIcon
          size={16 * lanePinScale}
          x={at(reached).x - 8 * lanePinScale}
          y={at(reached).y - 33}
        />
      )}
      {next >= 0 && (
        <g transform={`translate(${at(next).x} ${at(next).y - 29}) scale(${lanePinScale})`}>
          <path className="fill-honey" d={`M0 .5 ${rtl ? -9 : 9} 3.2 0 6Z`} />
          <path className="stroke-heading" strokeWidth={1.6} d="M0 16V0" />
        </g>
      )}
    </svg>
  )
}

/** What the colours and the pin say. The flag's step is named in the line below the lane. */
function laneInWords(t: GrowthText, digits: Digits, steps: readonly NodeState[], here?: NodeState) {
  const counts = new Map<NodeStatus, number>()
  for (const { status } of steps) counts.set(status, (counts.get(status) ?? 0) + 1)
  return [
    t('growth.path.stepCount', counted(digits, steps.length)),
    ...[...counts].map(([status, count]) => `${t(`growth.status.${status}`)}: ${digits(count)}`),
    ...(here ? [`${t('growth.legend.here')}: ${here.title}`] : []),
  ].join(t('growth.listSep'))
}
