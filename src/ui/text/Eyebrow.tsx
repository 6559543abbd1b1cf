import { StyledText, type TextProps } from './StyledText.tsx'

export function Eyebrow(props: TextProps) {
  return <StyledText as="span" look="qu-micro block" {...props} />
}
