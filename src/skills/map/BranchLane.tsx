import type { BranchOverview, NodeState, NodeStatus } from '../api/records.ts'
import { useGrowthText } from '../growth/growth-text.ts'
import { HereMarkerIcon } from '../growth/Marks.tsx'
import { counted } from '../growth/sentences.ts'
import { laneGeometry, lanePoint, statusDots } from '../growth/status.ts'

const lanePinScale = 1.3
/** The room from one full dot's centre to the next: any closer, and they would touch. */
const DOT_ROOM = 19

type Point = ReturnType<typeof lanePoint>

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
    Array.from({ length: last + 1 }, (_, index) => written(at(index))).join(' ')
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
  const places = placesByStatus(steps)
  // What the colours and the pin say. The flag's step is named in the line below the lane.
  const inWords = [
    t('growth.path.stepCount', counted(digits, steps.length)),
    ...[...places].map(
      ([status, { length }]) => `${t(`growth.status.${status}`)}: ${digits(length)}`,
    ),
    ...(hasPin ? [`${t('growth.legend.here')}: ${steps[reached]?.title}`] : []),
  ]
  return (
    <svg
      {...drawing}
      role="img"
      aria-label={inWords.join(t('growth.listSep'))}
      className={`${look} ${hasPin || next >= 0 ? 'mt-1.5' : '-mt-[5%]'}`}
    >
      {way}
      {reached > 0 && <polyline className="stroke-success" points={through(reached)} />}
      {/* One shape for all dots of a kind: an element for each makes a large map slow to appear. */}
      {[...places].map(([status, indexes]) => {
        const { r, strokeWidth, ...colours } = statusDots[status]
        const radius = Math.min(r, statusDots.achieved.r * shrink)
        return (
          <path
            key={status}
            {...colours}
            data-status={status}
            strokeWidth={Math.max(1, strokeWidth * shrink)}
            d={circlesAround(indexes.map(at), radius)}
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

/** Where on the lane the steps of each status stand. */
function placesByStatus(steps: readonly NodeState[]) {
  const places = new Map<NodeStatus, number[]>()
  for (const [index, { status }] of steps.entries()) {
    const known = places.get(status)
    if (known) known.push(index)
    else places.set(status, [index])
  }
  return places
}

function circlesAround(centres: readonly Point[], radius: number): string {
  const r = Math.round(radius * 8) / 8
  const ring = `m${-r} 0a${r} ${r} 0 0 0 ${2 * r} 0a${r} ${r} 0 0 0 ${-2 * r} 0Z`
  return centres.map((centre) => `M${written(centre)}${ring}`).join('')
}

const written = ({ x, y }: Point) => `${x.toFixed(1)},${y.toFixed(1)}`
