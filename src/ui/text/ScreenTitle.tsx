import { StyledText, type TextProps } from './StyledText.tsx'

export function ScreenTitle(props: TextProps) {
  return <StyledText as="h1" look="text-title font-bold text-heading" {...props} />
}
