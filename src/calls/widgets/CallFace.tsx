import type { ReactNode } from 'react'
import { initialsFor } from '#core/people/display-name.ts'
import { mergeClassNames } from '#ui/class-names.ts'
import type { AvatarColours } from '../tables.ts'

const HALO = [
  '-inset-5 opacity-[0.16]',
  '-inset-[2.625rem] opacity-[0.08]',
  '-inset-16 opacity-[0.04]',
]

interface CallFaceProps {
  name: string
  /** In pixels. */
  size: number
  colours?: AvatarColours
  isRinging?: boolean
  isSpeaking?: boolean
  className?: string
  /** A badge at its edge. */
  children?: ReactNode
}

/** Stands for somebody whose name is written beside it. */
export function CallFace(props: CallFaceProps) {
  const { name, size, colours, isRinging, isSpeaking, className, children } = props
  // Two Persian letters would join, and read as a word.
  const initials = initialsFor(name).replace(/[\u0600-\u06ff](?=.)/, '$&\u200c')
  return (
    <span className={mergeClassNames('relative grid flex-none rounded-pill', className)}>
      {isRinging && (
        <span className="absolute inset-0 motion-safe:animate-pulse">
          {HALO.map((ring) => (
            <span key={ring} className={`absolute rounded-pill bg-sage ${ring}`} />
          ))}
        </span>
      )}
      <span
        aria-hidden="true"
        style={{ ...colours, width: size, height: size, fontSize: Math.max(12, size * 0.36) }}
        className="relative grid place-items-center rounded-pill bg-sage-tint font-semibold leading-[1] text-sage-text"
      >
        {initials}
      </span>
      {isSpeaking && (
        <span className="absolute -inset-[7px] rounded-pill border-[3px] border-call-speaking" />
      )}
      {children}
    </span>
  )
}

/** A badge at the lower edge of a face or a key. */
export const badgeClass =
  'absolute -bottom-1 -end-1 grid size-7 place-items-center rounded-pill bg-call-voice ring-1 ring-inset ring-live-hairline'
