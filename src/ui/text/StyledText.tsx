import type { ElementType, HTMLAttributes, LabelHTMLAttributes } from 'react'
import { mergeClassNames } from '../class-names.ts'

export interface TextProps
  extends HTMLAttributes<HTMLElement>,
    Pick<LabelHTMLAttributes<HTMLElement>, 'htmlFor'> {
  /** The element, where another one says better what the text is. */
  as?: ElementType
}

/** What the text styles below are made of. */
export function StyledText({
  as: Element = 'p',
  look,
  className,
  ...rest
}: TextProps & { look: string }) {
  return <Element {...rest} className={mergeClassNames(look, className)} />
}

export function ScreenTitle(props: TextProps) {
  return <StyledText as="h1" look="text-title font-bold text-heading" {...props} />
}

export function SectionTitle(props: TextProps) {
  return <StyledText as="h2" look="text-lead font-bold text-heading" {...props} />
}

export function BodyText(props: TextProps) {
  return <StyledText look="text-body text-text" {...props} />
}

export function SecondaryText(props: TextProps) {
  return <StyledText look="text-body text-text-secondary" {...props} />
}

export function MutedText(props: TextProps) {
  return <StyledText look="text-small text-text-muted" {...props} />
}

export function Eyebrow(props: TextProps) {
  return <StyledText as="span" look="qu-micro block" {...props} />
}
