import { type ComponentProps, type ReactNode, useId } from 'react'
import { mergeClassNames } from '../class-names.ts'
import { Eyebrow } from '../text/StyledText.tsx'

/** Lines between the rows; drawn by the group, so that a row that draws nothing leaves no line. */
const DIVIDERS =
  '[&>*+*]:relative [&>*+*]:before:absolute [&>*+*]:before:inset-x-0 [&>*+*]:before:top-0 [&>*+*]:before:h-px [&>*+*]:before:bg-hairline'

/** The outer rows follow the group's corners, which would cut off those of their focus ring. */
const CORNERS =
  '[&>:first-child]:rounded-t-[calc(var(--qu-radius-card)-1px)] [&>:last-child]:rounded-b-[calc(var(--qu-radius-card)-1px)]'

interface ListGroupProps extends ComponentProps<'div'> {
  /** "list": lines begin beside the icons, and a caption may stand above. */
  variant?: 'card' | 'list'
  caption?: ReactNode
}

export function ListGroup({ variant = 'card', caption, className, ...rest }: ListGroupProps) {
  const captionId = useId()
  const isList = variant === 'list'
  const look = mergeClassNames(
    'group/rows overflow-hidden rounded-card border border-hairline bg-card',
    DIVIDERS,
    CORNERS,
    isList && '[&>*+*]:before:start-[68px]',
  )
  if (!isList || !caption) {
    return <div data-variant={variant} {...rest} className={mergeClassNames(look, className)} />
  }
  const { children, ...root } = rest
  return (
    <section aria-labelledby={captionId} {...root} className={className}>
      <Eyebrow as="h2" id={captionId} className="mx-2 mb-2">
        {caption}
      </Eyebrow>
      <div data-variant={variant} className={look}>
        {children}
      </div>
    </section>
  )
}
