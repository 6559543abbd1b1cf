import { Avatar as Primitive } from 'radix-ui'
import type { ComponentProps, CSSProperties } from 'react'
import { mergeClassNames } from '../class-names.ts'

const TONES = {
  sage: 'bg-sage-tint text-sage-text',
  honey: 'bg-honey-tint text-honey-deep',
  info: 'bg-info-tint text-teal',
  error: 'bg-error-tint text-error-text',
  neutral: 'bg-cream-warm text-text-secondary',
}

type AvatarTone = keyof typeof TONES

export interface AvatarProps extends ComponentProps<typeof Primitive.Root> {
  /** Width and height in pixels; the initials grow with it. */
  size?: number
  /** The colours of the initials. "neutral" is for the person who looks at the screen. */
  tone?: AvatarTone
}

/** A round picture: holds an `AvatarImage`, and an `AvatarFallback` for while there is none. */
export function Avatar({ size = 40, tone = 'sage', className, style, ...rest }: AvatarProps) {
  return (
    <Primitive.Root
      data-slot="avatar"
      {...rest}
      style={{ '--size': `${size}px`, ...style } as CSSProperties}
      className={mergeClassNames(
        'relative inline-grid size-[var(--size)] flex-none select-none place-items-center overflow-hidden rounded-pill text-[length:calc(var(--size)*0.36)] font-semibold leading-none',
        TONES[tone],
        className,
      )}
    />
  )
}

/** The picture, drawn once it is loaded. Beside the person's name its `alt` stays empty. */
export function AvatarImage({
  alt = '',
  className,
  ...rest
}: ComponentProps<typeof Primitive.Image>) {
  return (
    <Primitive.Image
      data-slot="avatar-image"
      alt={alt}
      {...rest}
      className={mergeClassNames('size-full object-cover', className)}
    />
  )
}

/** Keeps initials apart: Persian letters would join into a word that is nobody's name. */
const apart = (initials: string) =>
  initials.replace(/([\u0620-\u06ff])(?=[\u0620-\u06ff])/g, '$1\u200c')

/** Initials or an icon, while there is no picture. */
export function AvatarFallback({
  className,
  children,
  ...rest
}: ComponentProps<typeof Primitive.Fallback>) {
  return (
    <Primitive.Fallback
      data-slot="avatar-fallback"
      {...rest}
      className={mergeClassNames('grid size-full place-items-center [&_svg]:size-[46%]', className)}
    >
      {typeof children === 'string' ? apart(children) : children}
    </Primitive.Fallback>
  )
}
