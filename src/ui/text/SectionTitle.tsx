import { StyledText, type TextProps } from './StyledText.tsx'

export function SectionTitle(props: TextProps) {
  return <StyledText as="h2" look="text-lead font-bold text-heading" {...props} />
}
