import { memo, useEffect, useRef, useState } from 'react'
import { displayNameFor } from '#core/people/display-name.ts'
import { mergeClassNames } from '#ui/class-names.ts'
import { onVisibleSecond } from './ticker.ts'

const SECOND_TRY_MS = 500

/**
 * Keeps an element showing a stream's picture. A stream says nothing when the page itself changes
 * its tracks, and browsers pause what they like: so it looks every second.
 */
function usePicture(stream: MediaStream) {
  const element = useRef<HTMLVideoElement>(null)
  const [hasVideo, setHasVideo] = useState(() => stream.getVideoTracks().length > 0)

  useEffect(() => {
    const video = element.current
    if (!video) return
    let shown: MediaStreamTrack | undefined
    let secondTry: ReturnType<typeof setTimeout> | undefined
    const play = async () => (video.paused && video.srcObject ? video.play() : undefined)

    const look = () => {
      const [track] = stream.getVideoTracks()
      if (track !== shown) video.srcObject = track ? new MediaStream([track]) : null
      shown = track
      setHasVideo(track !== undefined)
      play().catch((refusal: unknown) => {
        console.debug('[RemoteVideo] Not played:', refusal)
        clearTimeout(secondTry)
        secondTry = setTimeout(() => play().catch(() => undefined), SECOND_TRY_MS)
      })
    }

    look()
    const stopLooking = onVisibleSecond(look)
    return () => {
      stopLooking()
      clearTimeout(secondTry)
      video.srcObject = null
    }
  }, [stream])

  return { element, hasVideo }
}

interface RemoteVideoProps {
  userId: string
  stream: MediaStream
  /** The look of what stands in for a missing picture. */
  className?: string
}

/** Somebody else's picture. Their sound is played by the session, whatever is drawn. */
const RemoteVideo = memo(
  function RemoteVideo({ userId, stream, className }: RemoteVideoProps) {
    const { element, hasVideo } = usePicture(stream)
    return (
      <>
        <video
          ref={element}
          data-user-id={userId}
          autoPlay
          muted
          playsInline
          className={hasVideo ? 'size-full bg-call-voice object-cover' : 'hidden'}
        />
        {!hasVideo && (
          <div
            data-user-id={`${userId}-placeholder`}
            className={mergeClassNames('grid size-full place-items-center', className)}
          >
            <span>
              <span aria-hidden="true">{'\u{1F399}\uFE0F '}</span>
              <bdi>{displayNameFor({ userId })}</bdi>
            </span>
          </div>
        )}
      </>
    )
  },
  (before, next) => before.userId === next.userId && before.stream === next.stream,
)

/** Somebody else's picture all over its parent, which shows through while there is none. */
export function RemoteVideoFill(props: Omit<RemoteVideoProps, 'className'>) {
  return (
    <div className="absolute inset-0">
      <RemoteVideo {...props} className="invisible" />
    </div>
  )
}

/** The person's own picture, as a mirror shows it. */
export function SelfVideo({ stream }: { stream: MediaStream }) {
  const { element } = usePicture(stream)
  return (
    <video
      ref={element}
      autoPlay
      muted
      playsInline
      className="absolute inset-0 size-full -scale-x-100 object-cover"
    />
  )
}

/** A shared screen, all of it. */
export function ScreenVideo({ stream }: { stream: MediaStream }) {
  const { element } = usePicture(stream)
  return (
    <video ref={element} autoPlay muted playsInline className="absolute size-full object-contain" />
  )
}
