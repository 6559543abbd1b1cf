import { StyledText, type TextProps } from './StyledText.tsx'

export function MutedText(props: TextProps) {
  return <StyledText look="text-small text-text-muted" {...props} />
}
