import { CircleAlert, CircleCheck, Info, TriangleAlert } from 'lucide-react'
import type { ComponentProps, ReactNode } from 'react'
import { mergeClassNames } from '../class-names.ts'

const TONES = {
  info: { look: 'border-info-border bg-info-tint text-info-text', Icon: Info },
  sage: { look: 'border-sage-border bg-sage-tint text-sage-text', Icon: CircleCheck },
  warning: { look: 'border-warning-border bg-warning-tint text-warning-text', Icon: TriangleAlert },
  error: { look: 'border-error-border bg-error-tint text-error-text', Icon: CircleAlert },
}

interface NoticeProps extends ComponentProps<'div'> {
  tone?: keyof typeof TONES
  /** Null for none; the tone brings its own. */
  icon?: ReactNode
}

/** A few words about the state of things. One that tells of an error takes role "alert". */
export function Notice({ tone = 'info', icon, className, children, ...rest }: NoticeProps) {
  const { look, Icon } = TONES[tone]
  return (
    <div
      {...rest}
      className={mergeClassNames(
        'flex gap-2.5 rounded-field border px-3.5 py-[0.6875rem] text-start text-small',
        look,
        className,
      )}
    >
      {icon !== null && (
        // As high as one line, so that the icon stands beside the first one in both scripts.
        <span aria-hidden="true" className="flex h-[calc(var(--qu-leading-snug)*1em)] items-center">
          {icon ?? <Icon size={20} />}
        </span>
      )}
      <div className="min-w-0 flex-1">{children}</div>
    </div>
  )
}
