import { StyledText, type TextProps } from './StyledText.tsx'

export function BodyText(props: TextProps) {
  return <StyledText look="text-body text-text" {...props} />
}
