import type { ComponentProps, ReactNode } from 'react'
import { mergeClassNames } from '../class-names.ts'

interface StatePanelProps extends Omit<ComponentProps<'div'>, 'title'> {
  icon: ReactNode
  title: ReactNode
  body?: ReactNode
  action?: ReactNode
  tileClassName?: string
  /** The panel is all that the page says: its title is the page's heading. */
  isPage?: boolean
}

/** What stands in place of content: an icon, a few words, a way on. */
export function StatePanel({
  icon,
  title,
  body,
  action,
  tileClassName = 'bg-sage-tint text-sage-text',
  className,
  isPage = false,
  ...rest
}: StatePanelProps) {
  const Title = isPage ? 'h1' : 'p'
  return (
    <div
      {...rest}
      className={mergeClassNames('flex flex-col items-center px-6 py-8 text-center', className)}
    >
      <span
        aria-hidden="true"
        className={`mb-4 grid size-14 flex-none place-items-center rounded-card [&_svg]:size-[1.625rem] [&_svg]:stroke-[1.6] ${tileClassName}`}
      >
        {icon}
      </span>
      <Title className="qu-display">{title}</Title>
      {body && <p className="mt-2 max-w-[34ch] text-text-secondary [text-wrap:pretty]">{body}</p>}
      {action && <div className="mt-5">{action}</div>}
    </div>
  )
}
