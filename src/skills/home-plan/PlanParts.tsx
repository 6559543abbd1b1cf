import { Check } from 'lucide-react'
import type { ReactNode } from 'react'
import { AppButton, type AppButtonProps } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { Eyebrow } from '#ui/text/StyledText.tsx'
import { WrittenText } from '#ui/text/WrittenText.tsx'

/** Names a step, and leads to it. */
export function NodeLink({ onClick, text }: { onClick: () => void; text: string }) {
  if (!text) return null
  return (
    <button
      type="button"
      onClick={onClick}
      className="-my-2.5 min-h-tap min-w-tap justify-self-start rounded-tail py-2.5 text-start text-small font-medium text-teal underline decoration-1 underline-offset-[0.45em]"
    >
      <bdi>{text}</bdi>
    </button>
  )
}

export function PlanSubheading({ text }: { text: string }) {
  return <Eyebrow as="h3">{text}</Eyebrow>
}

/** What a therapist or the map has written, in whichever language. */
export function Instructions({
  text,
  className = '',
}: {
  text: string | null
  className?: string
}) {
  return text && <WrittenText className={`text-text-secondary ${className}`}>{text}</WrittenText>
}

export function CheckButton({ children, ...rest }: AppButtonProps) {
  return (
    <AppButton {...rest}>
      {!rest.busy && <Check aria-hidden="true" size={20} />}
      {children}
    </AppButton>
  )
}

interface PlanCardProps {
  title: string
  heading?: 'h3' | 'h4'
  link: ReactNode
  corner?: ReactNode
  children: ReactNode
}

export function PlanCard({
  title,
  heading: Heading = 'h4',
  link,
  corner,
  children,
}: PlanCardProps) {
  return (
    <Card
      role="article"
      aria-label={title}
      // The sheet of a task takes away the button that has opened it.
      tabIndex={-1}
      className="grid gap-2 [overflow-wrap:anywhere]"
    >
      <div className="flex items-start justify-between gap-3">
        <div className="grid gap-0.5">
          <Heading className="font-bold leading-tight text-heading">
            <bdi>{title}</bdi>
          </Heading>
          {link}
        </div>
        {corner}
      </div>
      {children}
    </Card>
  )
}
