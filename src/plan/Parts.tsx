import { Check } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { withoutDirectionOverrides } from '#lib/direction-overrides.ts'
import { Badge } from '#ui/controls/Badge.tsx'
import { StyledText, type TextProps } from '#ui/text/StyledText.tsx'
import type { AgendaStep } from './api/records.ts'

export const planStatusTone = {
  upcoming: 'info',
  to_do: 'info',
  starting_soon: 'honey',
  in_progress: 'honey',
  due_today: 'honey',
  awaiting_update: 'warning',
  completed: 'success',
  cancelled: 'muted',
  no_longer_updating: 'muted',
  missed: 'neutral',
  incomplete: 'neutral',
  overdue: 'error',
} as const satisfies Record<AgendaStep['status'], string>

/** How a step stands. */
export function StepChips({ item, className }: { item: AgendaStep; className: string }) {
  const { t } = useTranslation('plan')
  const tone = planStatusTone[item.status]
  return (
    <span className={`flex gap-1 ${className}`}>
      <Badge
        tone={tone}
        icon={tone === 'success' && <Check />}
        className={tone === 'neutral' ? 'text-error-text' : undefined}
      >
        {t(`chip.${item.status}`)}
      </Badge>
      {item.rescheduled && <Badge data-testid="plan-rescheduled">{t('rescheduled')}</Badge>}
      {item.meta.group && <Badge data-testid="plan-group-label">{t('group.label')}</Badge>}
    </span>
  )
}

/** A step's title, cut for the head of a sheet: that does not scroll, and must leave room below. */
export function StepTitle({ item }: { item: AgendaStep }) {
  return (
    <span className="line-clamp-3">
      <bdi>{item.title}</bdi>
    </span>
  )
}

/** By the family's own clock; on a line of its own, so that no line begins with half of it. */
export function OwnTime({ when, className = '' }: { when: string; className?: string }) {
  const { t } = useTranslation('plan')
  return when && <span className={`block ${className}`}>{t('item.ownTime', { when })}</span>
}

export function FinePrint(props: TextProps) {
  return (
    <StyledText
      look="text-center text-caption text-text-muted [overflow-wrap:anywhere] [text-wrap:pretty]"
      {...props}
    />
  )
}

/** Where a session on another service is held, to be read before it is opened. */
export function JoinAddress({ url }: { url: string }) {
  return (
    <p
      dir="ltr"
      data-testid="plan-join-external-url"
      className="rounded-sm bg-card px-3 py-2 font-mono text-caption text-text [overflow-wrap:anywhere]"
    >
      {withoutDirectionOverrides(url)}
    </p>
  )
}

export function JoinLink({ href, onOpen }: { href: string; onOpen?(): void }) {
  const { t } = useTranslation('plan')
  return (
    <a
      href={href}
      target="_blank"
      rel="noopener noreferrer nofollow"
      className="grid min-h-tap place-items-center rounded-field bg-cta px-2 font-semibold text-on-dark transition-colors duration-fast hover:bg-cta-hover"
      onClick={onOpen}
    >
      {t('session.externalOpen')}
    </a>
  )
}
