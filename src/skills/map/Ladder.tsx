/*
 * Draws the steps of one branch as an ordered list of buttons strung along a winding road. Ladder
 * works out which row the child has reached and which step is next, and hands each Rung its
 * position. A Rung sets its disc to one side of the centre line and passes the same x to
 * LadderConnector, so the curves run through the disc and meet those of the neighbouring rows.
 * Nothing is fetched or stored here: a tap only reports the step's key to the caller.
 */
import { Check } from 'lucide-react'
import { type CSSProperties, type Ref, useLayoutEffect, useRef } from 'react'
import { Badge } from '#ui/controls/Badge.tsx'
import type { BranchOverview, NodeState, NodeStatus } from '../api/records.ts'
import { isBranchClosed } from '../growth/branches.ts'
import { useGrowthText } from '../growth/growth-text.ts'
import { HereMarkerIcon, NextMarkerIcon, PeersMarkerIcon } from '../growth/Marks.tsx'
import { aged } from '../growth/sentences.ts'
import { statusDots, statusTone } from '../growth/status.ts'

/**
 * Half of the 96px column that holds the road, and also the middle of the connector's 96-unit
 * viewBox. Discs and curves share one horizontal scale only while column, viewBox and this number
 * agree.
 */
const ladderCentreX = 48
/**
 * Even rows sit at 48 + 14 = 62 and odd rows at 48 - 14 = 34. A 44px disc then spans 40 to 84 or
 * 12 to 56, which stays inside the column.
 */
const ladderSwing = 14

/**
 * The ring is an inset shadow and not a border, so its width changes neither the size of the disc
 * nor the place of the number in it. A width of 0 leaves the shadow out.
 */
function disc(status: NodeStatus, ink: string, ringWidth = 0): CSSProperties {
  const { fill, stroke } = statusDots[status]
  return {
    background: fill,
    color: `var(--qu-${ink})`,
    boxShadow: ringWidth ? `inset 0 0 0 ${ringWidth}px ${stroke}` : undefined,
  }
}

/**
 * Built once, when the module loads. The Record type demands an entry for each status, so Rung can
 * look a style up without a fallback.
 */
const ladderDiscStyles: Record<NodeStatus, CSSProperties> = {
  achieved: disc('achieved', 'card'),
  reported: disc('reported', 'success-text', 2.5),
  emerging: disc('emerging', 'warning-text', 2.5),
  lost: disc('lost', 'warning-text', 2.5),
  not_yet: disc('not_yet', 'text-secondary', 2),
  unknown: disc('unknown', 'text-muted', 2),
  not_due: disc('not_due', 'text-secondary'),
  not_applicable: disc('not_applicable', 'text-muted', 1.5),
}

interface LadderProps {
  branch: BranchOverview
  steps: readonly NodeState[]
  /** An answer is missing, and may yet change which step is next. */
  awaiting: boolean
  /** The child's age. */
  ageMonths: number | null
  onOpenStep: (nodeKey: string) => void
}

/** The steps of a branch along a winding road, which is green as far as the child has come. */
export function Ladder({ branch, steps, awaiting, ageMonths, onOpenStep }: LadderProps) {
  const { t } = useGrowthText()
  // This is -1 when the reached node is not among the steps. No row then counts as here and no
  // road turns green. A closed branch keeps its green road, but none of its rows is marked as
  // here.
  const reached = steps.findIndex(({ key }) => key === branch.reachedNode)
  // Attached to the row of the next step alone. It stays null when there is no such row, and the
  // effect below then scrolls nothing.
  const nextRow = useRef<HTMLLIElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: a step that is seen or taken back must not move the page under its sheet.
  useLayoutEffect(() => {
    nextRow.current?.scrollIntoView({ block: 'center' })
  }, [steps.length])

  return (
    <ol aria-label={t('growth.path.stepsLabel', { title: branch.title })}>
      {steps.map((step, index) => {
        // While an answer is awaited no row is marked as next, since that answer may move the mark
        // to another step.
        const isNext = !awaiting && step.key === branch.nextNode
        return (
          <Rung
            key={step.key}
            ref={isNext ? nextRow : undefined}
            step={step}
            place={{ index, count: steps.length, reached }}
            isHere={index === reached && !isBranchClosed(branch)}
            isNext={isNext}
            isUsual={step.key === branch.expectedNode}
            ageMonths={ageMonths}
            onOpen={() => onOpenStep(step.key)}
          />
        )
      })}
    </ol>
  )
}

/**
 * Where a row lies on the road: index counts from 0, and reached is the index of the furthest row
 * that is green, or -1 for none.
 */
interface Place {
  index: number
  count: number
  reached: number
}

interface RungProps {
  /**
   * Goes on the list item itself, because Ladder scrolls the whole row into view.
   */
  ref?: Ref<HTMLLIElement>
  step: NodeState
  place: Place
  isHere: boolean
  isNext: boolean
  /** For children of this age. */
  isUsual: boolean
  ageMonths: number | null
  onOpen: () => void
}

function Rung({ ref, step, place, isHere, isNext, isUsual, ageMonths, onOpen }: RungProps) {
  const { t, digits } = useGrowthText()
  const { title, status } = step
  // A step that is not due yet is drawn smaller and paler: its disc shrinks to 0.6 of 44px, about
  // 26px, around the same centre, so the road still runs through it.
  const isLater = status === 'not_due'
  const x = ladderCentreX + (place.index % 2 === 0 ? ladderSwing : -ladderSwing)
  // There is room for one marker above the disc, and here wins over next. Both badges still appear
  // beside the title when a row is both.
  const Marker = isHere ? HereMarkerIcon : isNext && NextMarkerIcon
  // The button's aria-label replaces its content for screen readers, so whatever the badges and
  // the peers' note head say must be repeated here. Entries that do not apply are false and are
  // filtered out before joining.
  const said = [
    t(`growth.status.${status}`),
    isHere && t('growth.legend.here'),
    isNext && t('growth.legend.next'),
    isUsual && t('growth.path.peers'),
  ]
  return (
    <li ref={ref}>
      <button
        type="button"
        aria-label={`${title} — ${said.filter(Boolean).join(t('growth.listSep'))}`}
        className={`flex min-h-[104px] w-full gap-2 rounded-card text-start transition-colors duration-fast -outline-offset-2 ${isNext ? 'bg-honey-wash shadow-[inset_0_0_0_1px_var(--qu-honey-border)]' : 'hover:bg-card active:bg-cream-warm'}`}
        onClick={onOpen}
      >
        {/* Placed from the left in both languages: the road winds the same way. */}
        <span aria-hidden="true" className="relative w-[96px] flex-none self-stretch">
          <LadderConnector {...place} x={x} />
          <span
            className={`absolute top-[calc(50%-22px)] grid size-[44px] place-items-center rounded-pill font-bold leading-[1] ${isLater ? 'scale-[0.6] text-display' : 'text-lead'}`}
            style={{ ...ladderDiscStyles[status], left: x - 22 }}
          >
            {status === 'achieved' ? (
              <Check size={20} className="stroke-[2.6]" />
            ) : (
              digits(place.index + 1)
            )}
          </span>
          {Marker && (
            <Marker size={18} className="absolute top-[calc(50%-44px)]" style={{ left: x - 9 }} />
          )}
        </span>
        <span className="grid min-w-0 flex-1 content-center gap-1.5 self-stretch py-3 pe-3">
          <span
            className={`leading-tight [overflow-wrap:anywhere] ${isLater ? 'font-medium text-text-muted' : 'font-bold text-heading'}`}
          >
            <bdi>{title}</bdi>
          </span>
          <span className="flex flex-wrap gap-1.5">
            <StatusBadge status={status} />
            {isHere && <Badge tone="dark">{t('growth.legend.here')}</Badge>}
            {isNext && <Badge className="bg-honey text-brand">{t('growth.legend.next')}</Badge>}
          </span>
          {isUsual && (
            <span className="flex gap-1.5 text-caption text-text-muted">
              <PeersMarkerIcon size={15} className="mt-0.5" />
              <span>
                <b className="block font-semibold text-text-secondary">{t('growth.path.peers')}</b>
                {ageMonths !== null && t('growth.path.peersNote', aged(digits, ageMonths))}
              </span>
            </span>
          )}
        </span>
      </button>
    </li>
  )
}

export function StatusBadge({ status }: { status: NodeStatus }) {
  const { t } = useGrowthText()
  return <Badge tone={statusTone[status]}>{t(`growth.status.${status}`)}</Badge>
}

/** One row's piece of the road. It is clipped, or its round ends would lie on the row above. */
function LadderConnector({ index, count, reached, x }: Place & { x: number }) {
  const centre = ladderCentreX
  // Each half runs between the centre line at the row's edge and x at its middle, so neighbouring
  // rows join at 48 whatever side they lean to. The first row has no upper half and the last no
  // lower one. With reached at 2, green covers the lower half of row 0, both halves of row 1 and
  // the upper half of row 2, ending at the disc.
  const road = (hasUpper: boolean, hasLower: boolean) =>
    (hasUpper ? `M${centre} 0C${centre} 25 ${x} 25 ${x} 50` : '') +
    (hasLower ? `M${x} 50C${x} 75 ${centre} 75 ${centre} 100` : '')
  return (
    <svg
      aria-hidden="true"
      viewBox="0 0 96 100"
      preserveAspectRatio="none"
      fill="none"
      strokeLinecap="round"
      className="absolute inset-0 size-full overflow-hidden [&>*]:[vector-effect:non-scaling-stroke]"
    >
      <path className="stroke-hairline" strokeWidth={8} d={road(index > 0, index < count - 1)} />
      <path
        className="stroke-success"
        strokeWidth={3}
        opacity={0.7}
        d={road(index > 0 && index <= reached, index < reached)}
      />
    </svg>
  )
}
