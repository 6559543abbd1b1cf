import { StyledText, type TextProps } from './StyledText.tsx'

export function SecondaryText(props: TextProps) {
  return <StyledText look="text-body text-text-secondary" {...props} />
}
