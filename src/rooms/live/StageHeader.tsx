import { ChevronDown, Hand, SlidersHorizontal, Users } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { Badge } from '#ui/controls/Badge.tsx'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { useArrivalFocus } from '#ui/screen/use-arrival-focus.ts'
import { localizeDigits } from '#ui/time/format.ts'
import { liveTheme } from '../rules/live-theme.ts'
import { LiveChip } from './parts/StageNews.tsx'
import type { StageView } from './stage-view.ts'

interface StageHeaderProps {
  view: StageView
  title: string
  onMinimise(): void
}

export function StageHeader({ view: { stage, open }, title, onMinimise }: StageHeaderProps) {
  const { t, i18n } = useTranslation('rooms')
  const { event, roster } = stage
  return (
    <header className="flex flex-none items-center px-2 pb-3 pt-[calc(var(--qu-safe-top)+0.75rem)]">
      <IconButton aria-label={t('liveV2.minimizeAria')} onClick={onMinimise}>
        <ChevronDown aria-hidden="true" size={22} />
      </IconButton>
      <div className="min-w-0 flex-1 px-1">
        <h1
          ref={useArrivalFocus()}
          tabIndex={-1}
          className="truncate text-lead font-bold outline-none"
        >
          <bdi>{title}</bdi>
        </h1>
        <p className={`flex min-h-5 items-center gap-1.5 text-caption ${liveTheme.sub}`}>
          <span className="truncate">
            {event &&
              t(event.mediaKind === 'video' ? 'eventDetails.kindVideo' : 'eventDetails.kindVoice')}
          </span>
          {stage.isLive && <LiveChip>{t('liveV2.liveChip')}</LiveChip>}
          {event?.recorded && (
            <Badge className="h-5 px-2 text-live-text">{t('liveV2.recChip')}</Badge>
          )}
        </p>
      </div>
      {roster?.isStaff && (
        <IconButton
          aria-label={t('liveV2.raisedHandsAria')}
          className="relative"
          onClick={() => open('hands')}
        >
          <Hand aria-hidden="true" size={22} />
          {roster.raisedHandCount > 0 && (
            <Badge className="absolute end-0 top-0 h-[1.125rem] min-w-[1.125rem] bg-honey px-1 text-live-page">
              {localizeDigits(roster.raisedHandCount, i18n.language)}
            </Badge>
          )}
        </IconButton>
      )}
      <IconButton aria-label={t('liveV2.participantsTitle')} onClick={() => open('participants')}>
        <Users aria-hidden="true" size={22} />
      </IconButton>
      {roster?.isStaff && (
        <IconButton aria-label={t('liveV2.controlsTitle')} onClick={() => open('controls')}>
          <SlidersHorizontal aria-hidden="true" size={22} />
        </IconButton>
      )}
    </header>
  )
}
