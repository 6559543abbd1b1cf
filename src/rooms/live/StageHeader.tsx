import { ChevronDown, Hand, SlidersHorizontal, Users } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { Badge } from '#ui/controls/Badge.tsx'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import { LiveChip } from './parts/StageNews.tsx'
import { StageTop } from './parts/StageTop.tsx'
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
    <StageTop
      wayOut={
        <IconButton aria-label={t('liveV2.minimizeAria')} onClick={onMinimise}>
          <ChevronDown aria-hidden="true" size={22} />
        </IconButton>
      }
      title={title}
      subtitle={
        <>
          <span className="truncate">
            {event &&
              t(event.mediaKind === 'video' ? 'eventDetails.kindVideo' : 'eventDetails.kindVoice')}
          </span>
          {stage.isLive && <LiveChip>{t('liveV2.liveChip')}</LiveChip>}
          {event?.recorded && (
            <Badge className="min-h-5 px-2 text-live-text">{t('liveV2.recChip')}</Badge>
          )}
        </>
      }
    >
      {roster?.isStaff && (
        <IconButton
          aria-label={t('liveV2.raisedHandsAria')}
          className="relative"
          onClick={() => open('hands')}
        >
          <Hand aria-hidden="true" size={22} />
          {roster.raisedHandCount > 0 && (
            <Badge className="absolute end-0 top-0 min-h-[18px] min-w-[18px] bg-honey px-1 text-live-page">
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
    </StageTop>
  )
}
