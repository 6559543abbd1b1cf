import { Avatar, AvatarFallback, AvatarImage, type AvatarProps } from './Avatar.tsx'

interface NameFaceProps extends Omit<AvatarProps, 'children'> {
  name: string
  src?: string | null
  /** How many characters of the name stand in for a missing picture. */
  letters?: number
}

/** Somebody's picture in a list of people, where their name stands beside it. */
export function NameFace({ name, src, letters = 2, ...rest }: NameFaceProps) {
  return (
    <Avatar aria-hidden="true" {...rest}>
      {src && <AvatarImage src={src} />}
      <AvatarFallback>{[...name].slice(0, letters).join('').toUpperCase()}</AvatarFallback>
    </Avatar>
  )
}
