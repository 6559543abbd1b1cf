import type { ReactNode } from 'react'
import { BackButton } from '#ui/controls/BackButton.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { useScreenHeader } from '#ui/screen/screen-header.ts'
import { MutedText, ScreenTitle } from '#ui/text/StyledText.tsx'
import { useGrowthText } from './growth-text.ts'

export function GrowthSkeleton({ count = 3 }: { count?: number }) {
  const { t } = useGrowthText()
  return (
    <div role="status" aria-busy="true" aria-label={t('growth.looking')} className="grid gap-3">
      {Array.from({ length: count }, (_, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the cards are all alike.
        <Card key={index} aria-hidden="true" className="grid gap-3 py-4">
          <div className="qu-skeleton h-4 w-1/3 rounded-tail" />
          <div className="qu-skeleton h-3.5 rounded-tail" />
          <div className="qu-skeleton h-3.5 w-1/2 rounded-tail" />
        </Card>
      ))}
    </div>
  )
}

interface GrowthHeaderProps {
  title: ReactNode
  subtitle?: ReactNode
  onBack?: () => void
  backLabel?: string
}

/** A screen's header, in the app bar where there is one. In place it wraps: a branch's name may be long. */
export function GrowthHeader({ title, subtitle, onBack, backLabel }: GrowthHeaderProps) {
  if (useScreenHeader({ title, subtitle, onBack, backLabel })) return null
  return (
    <header className="flex items-start gap-1">
      {onBack && <BackButton aria-label={backLabel} className="-ms-2" onClick={onBack} />}
      <div className="min-w-0 flex-1 break-words pt-1">
        <ScreenTitle>{title}</ScreenTitle>
        {subtitle && <MutedText>{subtitle}</MutedText>}
      </div>
    </header>
  )
}

/** Takes the place of the button "We did it". */
export function DoneTodayBadge() {
  const { t } = useGrowthText()
  return (
    <Badge tone="success" className="min-h-8 px-3.5 text-small">
      {t('growth.today.doneToday')}
    </Badge>
  )
}
