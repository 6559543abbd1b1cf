import type { ReactNode } from 'react'
import { BackButton } from '../controls/BackButton.tsx'
import { MutedText, ScreenTitle } from '../text/StyledText.tsx'
import { useScreenHeader } from './screen-header.ts'

interface ScreenHeaderProps {
  title: ReactNode
  subtitle?: ReactNode
  onBack?: () => void
  backLabel?: string
  trailing?: ReactNode
}

/** The head of a screen: in the app bar of its layout where there is one, else in place. */
export function ScreenHeader({ title, subtitle, onBack, backLabel, trailing }: ScreenHeaderProps) {
  if (useScreenHeader({ title, subtitle, onBack, backLabel, action: trailing })) return null
  return (
    // The titles of all pages stand at one height: a second line hangs below.
    <header
      className={`flex min-h-14 flex-wrap items-center gap-1 px-2 ${subtitle ? 'mb-[1rem]' : ''}`}
    >
      {onBack && <BackButton aria-label={backLabel} data-testid="qu-back" onClick={onBack} />}
      <div className="min-w-0 flex-[1_1_6rem] px-2">
        <ScreenTitle className="qu-cut">{title}</ScreenTitle>
        {subtitle && (
          <MutedText className="-mb-[1.5rem] line-clamp-3 min-h-6 [overflow-wrap:anywhere]">
            {subtitle}
          </MutedText>
        )}
      </div>
      {trailing && <div className="flex-none">{trailing}</div>}
    </header>
  )
}
