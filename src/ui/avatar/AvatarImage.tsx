import { Avatar } from 'radix-ui'
import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'

/** Drawn once it is loaded. Beside the person's name it takes an empty `alt`. */
export function AvatarImage({ alt = '', className, ...rest }: ComponentProps<typeof Avatar.Image>) {
  return (
    <Avatar.Image
      data-slot="avatar-image"
      alt={alt}
      {...rest}
      className={mergeClassNames('size-full object-cover', className)}
    />
  )
}
