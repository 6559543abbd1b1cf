import { initialsFor } from '#core/people/display-name.ts'
import { Avatar, AvatarFallback, AvatarImage, type AvatarProps } from './Avatar.tsx'

interface PersonAvatarProps extends Omit<AvatarProps, 'children'> {
  name: string
  /** An address that the browser can load, if there is a picture. */
  src?: string | null
}

/** Somebody's picture, or their initials. Screen readers skip it: the name stands beside it. */
export function PersonAvatar({ name, src, ...rest }: PersonAvatarProps) {
  return (
    <Avatar aria-hidden="true" {...rest}>
      {src && <AvatarImage src={src} />}
      <AvatarFallback>{initialsFor(name)}</AvatarFallback>
    </Avatar>
  )
}
