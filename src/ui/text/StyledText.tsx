import type { ElementType, HTMLAttributes, LabelHTMLAttributes } from 'react'
import { mergeClassNames } from '../class-names.ts'

export interface TextProps
  extends HTMLAttributes<HTMLElement>,
    Pick<LabelHTMLAttributes<HTMLElement>, 'htmlFor'> {
  /** The element, where another one says better what the text is. */
  as?: ElementType
}

/** What the text styles beside this file are made of. */
export function StyledText({
  as: Element = 'p',
  look,
  className,
  ...rest
}: TextProps & { look: string }) {
  return <Element {...rest} className={mergeClassNames(look, className)} />
}
