import { Avatar } from 'radix-ui'
import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'

/** Persian letters would join into a word that is nobody's name. */
const apart = (initials: string) =>
  initials.replace(/([\u0620-\u06ff])(?=[\u0620-\u06ff])/g, '$1\u200c')

/** Initials or an icon, while there is no picture. */
export function AvatarFallback({
  className,
  children,
  ...rest
}: ComponentProps<typeof Avatar.Fallback>) {
  return (
    <Avatar.Fallback
      data-slot="avatar-fallback"
      {...rest}
      className={mergeClassNames('grid size-full place-items-center [&_svg]:size-[46%]', className)}
    >
      {typeof children === 'string' ? apart(children) : children}
    </Avatar.Fallback>
  )
}
