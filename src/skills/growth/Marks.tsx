import type { ComponentProps } from 'react'
import type { NodeStatus } from '../api/records.ts'
import { useGrowthText } from './growth-text.ts'
import { statusDots } from './status.ts'

/** With `x` and `y`, a mark can stand inside a lane's drawing. */
interface MarkProps extends ComponentProps<'svg'> {
  size?: number
}

function Mark({ size = 16, className = '', ...rest }: MarkProps) {
  return (
    <svg
      {...rest}
      aria-hidden="true"
      viewBox="0 0 16 16"
      width={size}
      height={size}
      className={`flex-none overflow-visible ${className}`}
    />
  )
}

function StatusDot({ status, ...rest }: MarkProps & { status: NodeStatus }) {
  return (
    <Mark {...rest}>
      <circle cx={8} cy={8} {...statusDots[status]} />
    </Mark>
  )
}

/** Marks the step the child is at. The marker's tip is at (8, 16). */
export function HereMarkerIcon(props: MarkProps) {
  return (
    <Mark {...props}>
      <path className="fill-heading" d="M8 16C6 13.4 3 10.4 3 7a5 5 0 0 1 10 0c0 3.4-3 6.4-5 9Z" />
      <circle className="fill-card" cx={8} cy={7} r={2} />
    </Mark>
  )
}

/** Marks the next step. The flag flies the way one reads: its pole stands at x = 4, in Persian at 12. */
export function NextMarkerIcon(props: MarkProps) {
  return (
    <Mark {...props}>
      {/* A group is turned, and not the icon: not every browser can turn an `svg` inside another. */}
      <g className="rtl:translate-x-[16px] rtl:-scale-x-100">
        <path className="fill-honey" d="M4 1.5 14 4.8 4 8.5Z" />
        <path className="stroke-heading" strokeWidth={1.6} strokeLinecap="round" d="M4 15V1" />
      </g>
    </Mark>
  )
}

/** Marks the step that is usual at the child's age. */
export function PeersMarkerIcon(props: MarkProps) {
  return (
    <Mark {...props}>
      <rect
        className="fill-honey-tint stroke-text-muted"
        strokeWidth={1.2}
        x={4}
        y={5.5}
        width={8}
        height={10}
        rx={2.5}
      />
      <path className="fill-text-muted" d="M7 1a1 1 0 0 1 2 0l1 2h1v2.5H5V3h1Z" />
    </Mark>
  )
}

const keyDot = (status: NodeStatus) => <StatusDot status={status} size={13} />

const LEGEND = [
  { name: 'here', mark: <HereMarkerIcon /> },
  { name: 'next', mark: <NextMarkerIcon /> },
  { name: 'confirmed', mark: keyDot('achieved') },
  { name: 'seen', mark: keyDot('reported') },
  { name: 'learning', mark: keyDot('emerging') },
  { name: 'notYet', mark: keyDot('not_yet') },
  { name: 'unknown', mark: keyDot('unknown') },
] as const

export function GrowthLegend() {
  const { t } = useGrowthText()
  return (
    <ul
      aria-label={t('growth.legend.label')}
      className="flex flex-wrap gap-x-3 gap-y-1 px-1 text-caption text-text-secondary"
    >
      {LEGEND.map(({ name, mark }) => (
        <li key={name} className="flex items-center gap-1">
          {mark}
          <span className="first-letter:uppercase">{t(`growth.legend.${name}`)}</span>
        </li>
      ))}
    </ul>
  )
}
