import { StyledText, type TextProps } from './StyledText.tsx'

/** What somebody wrote: with its own lines, each in its own direction. */
export function WrittenText(props: TextProps) {
  return (
    <StyledText
      look="whitespace-pre-line [overflow-wrap:anywhere] [unicode-bidi:plaintext]"
      {...props}
    />
  )
}
