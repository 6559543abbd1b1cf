import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { safeHttpUrl } from '#lib/safe-http-url.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { MutedText, SectionTitle } from '#ui/text/StyledText.tsx'
import { formatDuration } from '#ui/time/format.ts'
import { eventsApi } from '../api/events-api.ts'
import { EVENTS_QUERY_KEYS } from '../api/keys.ts'
import type { KnownEvent } from './event-view.ts'

const ADDRESS_FRESH_MS = 300_000

/** Scrolls to the player: it may lie far from the button that opens it, which is in the footer. */
function bringIntoView(card: HTMLElement | null): void {
  card?.scrollIntoView({ block: 'center' })
}

export function RecordingPlayer({ event, onHide }: { event: KnownEvent; onHide: () => void }) {
  const { t, i18n } = useTranslation('rooms', { keyPrefix: 'recording' })
  const [isUnplayable, setUnplayable] = useState(false)
  const link = useQuery({
    queryKey: EVENTS_QUERY_KEYS.recordingUrl(event.eventId),
    queryFn: () => eventsApi.recordingUrl(event.eventId),
    staleTime: ADDRESS_FRESH_MS,
    retry: false,
    // A new address would throw whoever is listening back to the beginning.
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
  })
  const source = link.isSuccess && !isUnplayable && safeHttpUrl(link.data.url)
  const durationMs = event.recording?.durationMs ?? 0
  const media = {
    controls: true,
    preload: 'metadata',
    'aria-label': t('title'),
    onError: () => setUnplayable(true),
  }

  function player() {
    if (link.isFetching) return <MutedText role="status">{t('loading')}</MutedText>
    if (!source) {
      return (
        <Notice tone="error" role="alert">
          {t('loadFailed')}
        </Notice>
      )
    }
    return event.mediaKind === 'video' ? (
      <video
        {...media}
        src={source}
        playsInline
        className="aspect-video w-full rounded-field bg-brand"
      />
    ) : (
      <audio {...media} src={source} className="w-full" />
    )
  }

  return (
    <Card ref={bringIntoView} data-testid="recording-player" className="space-y-2">
      <div className="flex items-center gap-2">
        <SectionTitle className="text-body">{t('title')}</SectionTitle>
        {durationMs > 0 && (
          <MutedText dir="ltr">{formatDuration(durationMs, i18n.language)}</MutedText>
        )}
        <AppButton variant="text" size="sm" className="-me-2 ms-auto" onClick={onHide}>
          {t('hide')}
        </AppButton>
      </div>
      {player()}
    </Card>
  )
}
