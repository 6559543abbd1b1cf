/*
 * Plays a video from an address, either as a plain file or as an HLS stream. `SourcePlayer` takes
 * its state from `useRecovery` and shows either the video or an alert with a retry button.
 * `VideoElement` picks the way of playing and reports back: `onError` for a break that another
 * address may mend, `onUnsupported` for a device that cannot play the stream, which leads to
 * `giveUp`.
 */
import { CircleAlert, RotateCw } from 'lucide-react'
import { useEffect, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { Button } from '#ui/controls/Button.tsx'
import { useLatest } from '#ui/use-latest.ts'
import { attachHls, HLS_TYPE, isHlsSource } from './hls.ts'
import { type RecoverUrl, useRecovery } from './use-recovery.ts'

interface VideoPlayerProps {
  src: string
  mime?: string | null
  fileName?: string | null
  poster?: string
  autoPlay?: boolean
  controls?: boolean
  /** Gives a fresh address for one that has ended, or null. */
  onRecoverUrl?: RecoverUrl
}

export function VideoPlayer(props: VideoPlayerProps) {
  // Whatever became of one source says nothing about the next.
  return <SourcePlayer key={props.src} {...props} />
}

/**
 * `look` holds the remaining props, which go to the element unchanged.
 */
function SourcePlayer({ src, onRecoverUrl, ...look }: VideoPlayerProps) {
  const { t } = useTranslation()
  const { url, attempt, phase, isAsking, onError, giveUp, retry } = useRecovery(src, onRecoverUrl)
  if (phase !== 'failed' && phase !== 'retrying') {
    // The key joins attempt and address, so a new attempt at the same address also gets a fresh
    // element instead of one stuck in its error.
    return (
      <VideoElement
        key={`${attempt} ${url}`}
        {...look}
        url={url}
        onError={onError}
        onUnsupported={giveUp}
      />
    )
  }
  // The alert also stays up while retrying, and its button is disabled as long as an address is
  // being asked for.
  return (
    <div
      role="alert"
      className="flex flex-col items-center gap-3 rounded-card bg-error-tint p-6 text-center text-error-text"
    >
      <CircleAlert aria-hidden="true" size={28} />
      <p>{t('media.videoFailed')}</p>
      <Button variant="outline" disabled={isAsking} onClick={retry}>
        <RotateCw aria-hidden="true" />
        {t('actions.retry')}
      </Button>
    </div>
  )
}

interface VideoElementProps extends Omit<VideoPlayerProps, 'src' | 'onRecoverUrl'> {
  url: string
  onError: () => void
  onUnsupported: () => void
}

function VideoElement({
  url,
  mime,
  fileName,
  poster,
  autoPlay = false,
  controls = true,
  onError,
  onUnsupported,
}: VideoElementProps) {
  const video = useRef<HTMLVideoElement>(null)
  const isStream = isHlsSource(url, mime, fileName)
  // Read through `current` when something happens, so new callbacks from a parent's render need
  // not restart the stream.
  const listener = useLatest({ onError, onUnsupported })

  useEffect(() => {
    const element = video.current
    // A plain file gets its address from the `src` attribute below.
    if (!isStream || !element) return undefined
    // The answer is a word such as "maybe", or an empty string for no.
    if (element.canPlayType(HLS_TYPE)) {
      // Set to exactly `url`, so the element's own `onError` recognises the address and reports
      // failures of native playback.
      element.src = url
      return undefined
    }
    // The returned function is the effect's cleanup: it destroys the stream when the address
    // changes or the element goes.
    return attachHls(element, url, {
      onError: () => listener.current.onError(),
      onUnsupported: () => listener.current.onUnsupported(),
    })
  }, [isStream, url, listener])

  // A stream leaves `src` out, so that React does not manage an attribute which the effect or the
  // library sets. The error handler compares the attribute, not the property, because the property
  // gives back a resolved address.
  return (
    // biome-ignore lint/a11y/useMediaCaption: nobody writes captions for what people send each other.
    <video
      ref={video}
      src={isStream ? undefined : url}
      title={fileName ?? undefined}
      poster={poster}
      autoPlay={autoPlay}
      controls={controls}
      playsInline
      preload="metadata"
      onError={(event) => {
        // The library mends what it can of its own stream, and reports the rest itself.
        if (event.currentTarget.getAttribute('src') === url) onError()
      }}
      className="max-h-full max-w-full rounded-sm"
    />
  )
}
