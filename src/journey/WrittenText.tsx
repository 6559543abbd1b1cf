import { mergeClassNames } from '#ui/class-names.ts'
import { BodyText, type TextProps } from '#ui/text/StyledText.tsx'

/** What somebody wrote about the child, with its lines and in its own direction. */
export function WrittenText({ className, children, ...rest }: TextProps) {
  return (
    <BodyText
      {...rest}
      className={mergeClassNames('whitespace-pre-line [overflow-wrap:anywhere]', className)}
    >
      <bdi>{children}</bdi>
    </BodyText>
  )
}
