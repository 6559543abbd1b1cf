/*
 * Draws a voice note as a play button, a waveform that works as a slider, the time and the speed.
 * The sound itself lives in a player from createVoicePlayer, outside React: the component reads
 * its state through useSyncExternalStore and sends it commands. Effects give the player its
 * address first, then the box to paint in, and only then ask it to begin, so their order matters.
 * A renewed signature changes src but not file, and so does not build the waveform anew.
 */
import { CircleAlert, Pause, Play } from 'lucide-react'
import { useEffect, useState, useSyncExternalStore } from 'react'
import { useTranslation } from 'react-i18next'
import type { WaveSurferOptions } from 'wavesurfer.js'
import { useIsRtl } from '#core/language/use-text-direction.ts'
import { mergeClassNames } from '#ui/class-names.ts'
import { Spinner } from '#ui/status/Spinner.tsx'
import { formatDuration } from '#ui/time/format.ts'
import { useKeepDrawn } from '../../message/keep-drawn.ts'
import { createVoicePlayer } from './create-voice-player.ts'
import { voiceFile } from './voice-peaks.ts'
import { nextRate, seekRatioAfterKey, seekRatioAt } from './voice-seeking.ts'

/**
 * Loaded on demand, so the library stays out of the first download; the import at the top is of
 * types alone.
 */
const loadLibrary = () => import('wavesurfer.js').then((library) => library.default)

/**
 * The library paints on canvases, which know no tokens. It would multiply the opacity of what was
 * played with that of the rest, so each canvas gets its own from outside.
 */
const waveformClass =
  '[&>div::part(canvases)]:opacity-[0.35] [&>div::part(cursor)]:opacity-90 [&>div::part(progress)]:opacity-[0.85]'
const ownWaveformClass = '[&>div::part(progress)]:opacity-90'

/** Stands in place of the waveform until the sound is there, with something of its shape. */
const expectedClass =
  'opacity-50 bg-[repeating-linear-gradient(90deg,rgb(var(--qu-wave))_0_2px,transparent_2px_3px)] bg-[length:100%_25%] bg-center bg-no-repeat'
const ownExpectedClass =
  'bg-[repeating-linear-gradient(90deg,rgb(var(--qu-wave-own))_0_2px,transparent_2px_3px)]'

/**
 * The canvas needs a finished colour, so the token is read from the computed style of the box; its
 * bare channels are wrapped in rgb(). interact is off because the slider handles clicks and keys
 * itself.
 */
function waveformLook(box: HTMLElement, isOwn: boolean): WaveSurferOptions {
  const token = getComputedStyle(box).getPropertyValue(isOwn ? '--qu-wave-own' : '--qu-wave')
  const colour = `rgb(${token.trim()})`
  return {
    container: box,
    waveColor: colour,
    progressColor: colour,
    cursorColor: colour,
    barWidth: 2,
    barGap: 1,
    barRadius: 2,
    height: 28,
    normalize: true,
    hideScrollbar: true,
    interact: false,
  }
}

interface VoiceNotePlayerProps {
  /** Null until it is known: the note is drawn already, and can be asked to play. */
  src: string | null
  /** In seconds, as the message has it; 1 when it does not say. */
  duration: number
  isOwn?: boolean
  /** Begins by itself, the first time that its file is drawn. */
  autoPlay?: boolean
  /** Somebody has opened it to hear it: it begins each time. */
  wasAskedFor?: boolean
}

export function VoiceNotePlayer({
  src,
  duration,
  isOwn = false,
  autoPlay = false,
  wasAskedFor = false,
}: VoiceNotePlayerProps) {
  const { t, i18n } = useTranslation('chat')
  const isRtl = useIsRtl()
  // The initialiser runs once per mount, so the player and its position outlast every render.
  const [player] = useState(() => createVoicePlayer(loadLibrary))
  const voice = useSyncExternalStore(player.subscribe, player.state)
  // State and not a ref: the effect that shows the waveform has to run when the element appears,
  // and clean up when the failure text replaces it.
  const [box, setBox] = useState<HTMLElement | null>(null)
  useKeepDrawn(voice.isPlaying || voice.isStarting)

  // A message is new only for a moment; its sound may take longer to come.
  const [wasNew, setWasNew] = useState(autoPlay)
  // Set during the render and never taken back, so a note whose autoPlay has ended before its file
  // is known still begins.
  if (autoPlay && !wasNew) setWasNew(true)

  const file = src && voiceFile(src)
  // Stands before the effect that calls show, as effects run in order and the player needs an
  // address by then. It follows src, so a renewed signature reaches the player too.
  useEffect(() => {
    if (src) player.setAddress(src)
  }, [player, src])
  useEffect(() => {
    // What show returns is the cleanup: it runs when the box, the file or the side changes, and on
    // unmounting.
    if (box && file) return player.show(waveformLook(box, isOwn))
    return undefined
  }, [player, box, file, isOwn])
  useEffect(() => {
    if (wasNew && file) player.startItself()
  }, [player, wasNew, file])
  useEffect(() => {
    if (wasAskedFor && file) player.start()
  }, [player, wasAskedFor, file])

  if (voice.hasFailed) {
    return (
      <p
        role="alert"
        className="flex min-h-10 w-fit items-center gap-2 rounded-sm bg-error-tint px-3 text-small leading-tight text-error-text"
      >
        <CircleAlert aria-hidden="true" size={20} className="flex-none" />
        {t('voice.loadFailed')}
      </p>
    )
  }

  // A duration of 1 may mean that the message did not say, so the decoded length is preferred
  // then: 10 once it is known, and 1 until that. A longer duration from the message wins over the
  // decoded one.
  const length = duration > 1 ? duration : voice.length || duration
  // Counts down while playing and shows the whole length otherwise: at 3 of 10 seconds that is
  // 7000 or 10000. The floor of 0 covers a sound that runs longer than the message says.
  const shownMs = 1000 * (voice.isPlaying ? Math.max(0, length - voice.position) : length)
  const seekTo = (ratio: number | null) => {
    // Null means there is no place to go to, and 0 is a valid one, hence the strict comparison.
    if (ratio !== null) player.seekTo(ratio)
  }
  return (
    <div className="w-[min(20rem,62vw)] max-w-full small:min-w-60">
      <div className="flex items-center gap-2.5">
        <button
          type="button"
          aria-label={t(voice.isPlaying ? 'voice.pause' : 'voice.play')}
          onClick={player.toggle}
          className={mergeClassNames(
            'qu-hit grid size-10 flex-none place-items-center rounded-pill',
            isOwn ? 'bg-on-dark text-own' : 'bg-teal text-on-dark',
          )}
        >
          {voice.isPlaying && <Pause aria-hidden="true" size={18} fill="currentColor" />}
          {!voice.isPlaying && voice.isStarting && <Spinner size={18} />}
          {!voice.isPlaying && !voice.isStarting && (
            <Play aria-hidden="true" size={18} fill="currentColor" />
          )}
        </button>
        <div
          ref={setBox}
          role="slider"
          tabIndex={0}
          aria-label={t('voice.seek')}
          aria-valuemin={0}
          aria-valuemax={length}
          aria-valuenow={Math.min(voice.position, length)}
          aria-valuetext={formatDuration(voice.position * 1000, i18n.language)}
          dir="ltr"
          onClick={(event) =>
            seekTo(seekRatioAt(event.clientX, event.currentTarget.getBoundingClientRect(), isRtl))
          }
          onKeyDown={(event) => {
            const ratio = seekRatioAfterKey(event.key, voice.position, length)
            // Other keys keep what the browser does with them, so Tab still leaves the slider;
            // only a key that seeks is held back below.
            if (ratio === null) return
            event.preventDefault()
            player.seekTo(ratio)
          }}
          className={mergeClassNames(
            'h-7 min-w-0 flex-1 cursor-pointer',
            waveformClass,
            isOwn && ownWaveformClass,
            voice.position === 0 && '[&>div::part(cursor)]:opacity-0',
            isRtl && '-scale-x-100',
            voice.isLoading && expectedClass,
            voice.isLoading && isOwn && ownExpectedClass,
          )}
        />
        <bdi
          dir="ltr"
          className={mergeClassNames(
            'text-caption tabular-nums',
            isOwn ? 'text-own-muted' : 'text-text-secondary',
          )}
        >
          {formatDuration(shownMs, i18n.language)}
        </bdi>
        <button
          type="button"
          dir="ltr"
          aria-label={t('voice.speed')}
          onClick={() => player.setRate(nextRate(voice.rate))}
          className={mergeClassNames(
            'qu-hit rounded-pill px-1.5 text-micro font-bold leading-[1.375rem]',
            isOwn ? 'bg-own-well text-on-dark' : 'bg-cream-warm text-text-secondary',
          )}
        >
          {voice.rate}×
        </button>
      </div>
    </div>
  )
}
