import { type LucideIcon, Phone } from 'lucide-react'
import type { ComponentProps } from 'react'
import { useTranslation } from 'react-i18next'
import { mergeClassNames } from '#ui/class-names.ts'

const LOOKS = {
  quiet: 'bg-live-pill ring-live-hairline group-hover:bg-live-pill-hover',
  on: 'bg-on-dark text-brand',
  accept: 'bg-success',
  end: 'bg-error group-hover:bg-error-hover [&>svg]:rotate-[135deg]',
}

const SIZES = { md: 'size-14', lg: 'size-16', xl: 'size-[76px]' }

export interface CallKeyProps extends ComponentProps<'button'> {
  Icon: LucideIcon
  caption: string
  look?: keyof typeof LOOKS
  size?: keyof typeof SIZES
  isDimmed?: boolean
}

/** A round control with its caption. Its children are a badge at its edge. */
export function CallKey({
  Icon,
  caption,
  look = 'quiet',
  size = 'md',
  isDimmed = false,
  children,
  ...rest
}: CallKeyProps) {
  return (
    <button
      type="button"
      {...rest}
      className={`group grid w-[92px] flex-none content-start justify-items-center rounded-card font-medium leading-tight ${
        size === 'xl'
          ? 'gap-2 text-[length:min(var(--qu-type-body),max(16px,6vw))]'
          : 'gap-1 text-[length:min(var(--qu-type-caption),max(13px,4.5vw))]'
      }`}
    >
      <span
        aria-hidden="true"
        className={mergeClassNames(
          'relative grid place-items-center rounded-pill ring-1 ring-inset ring-transparent transition-colors duration-fast group-disabled:opacity-50',
          LOOKS[look],
          SIZES[size],
          isDimmed && 'opacity-50',
        )}
      >
        <Icon className="size-[43%]" />
        {children}
      </span>
      {caption}
    </button>
  )
}

interface EndKeyProps extends Pick<CallKeyProps, 'size' | 'onClick'> {
  /** Nobody has answered yet. */
  isCancel: boolean
}

export function EndKey({ isCancel, ...rest }: EndKeyProps) {
  const { t } = useTranslation('calls')
  return (
    <CallKey
      {...rest}
      Icon={Phone}
      look="end"
      aria-label={t(isCancel ? 'session.ariaCancel' : 'session.ariaEnd')}
      caption={t(isCancel ? 'session.cancel' : 'session.end')}
    />
  )
}
