import { Pause, Play } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { formatDuration } from '#ui/time/format.ts'
import type { VoiceNote } from './voice-recorder.ts'

interface VoiceReviewBarProps {
  note: VoiceNote
  onDiscard: () => void
  onSend: () => void
}

/** A recording can be heard before it is sent. */
export function VoiceReviewBar({ note, onDiscard, onSend }: VoiceReviewBarProps) {
  const { t, i18n } = useTranslation('chat')
  const { t: common } = useTranslation()
  const sound = useRef<HTMLAudioElement>(null)
  const play = useRef<HTMLButtonElement>(null)
  const [isPlaying, setPlaying] = useState(false)

  useEffect(() => {
    // The button that ended the recording is gone.
    if (document.activeElement === document.body) play.current?.focus()
  }, [])

  useEffect(() => {
    const element = sound.current
    if (!element) return undefined
    const address = URL.createObjectURL(note.file)
    element.src = address
    return () => {
      element.pause()
      element.removeAttribute('src')
      URL.revokeObjectURL(address)
    }
  }, [note])

  function toggle(): void {
    if (isPlaying) sound.current?.pause()
    // The button has told already that nothing plays.
    else sound.current?.play().catch(() => setPlaying(false))
  }

  const Icon = isPlaying ? Pause : Play
  return (
    <div className="mb-2 flex flex-wrap items-center gap-1 rounded-card border border-hairline bg-card p-1.5">
      {/* biome-ignore lint/a11y/useMediaCaption: the person has just said it. */}
      <audio
        ref={sound}
        onPlay={() => setPlaying(true)}
        onPause={() => setPlaying(false)}
        onEnded={() => setPlaying(false)}
        onError={() => setPlaying(false)}
      />
      <button
        ref={play}
        type="button"
        aria-label={t(isPlaying ? 'voice.pause' : 'voice.play')}
        onClick={toggle}
        className="qu-hit grid size-10 flex-none place-items-center rounded-pill bg-teal text-on-dark"
      >
        <Icon aria-hidden="true" size={18} fill="currentColor" />
      </button>
      <p role="status" className="min-w-0 flex-[1_1_5rem] px-1.5 text-small">
        <span className="block leading-tight small:inline">{t('composer.voiceReady')}</span>
        <span className="hidden small:inline">{' · '}</span>
        <bdi dir="ltr" className="tabular-nums text-text-muted">
          {formatDuration(note.durationMs, i18n.language)}
        </bdi>
      </p>
      <div className="ms-auto flex gap-1">
        <AppButton variant="text" size="sm" onClick={onDiscard}>
          {common('actions.discard')}
        </AppButton>
        <AppButton variant="primary" size="sm" onClick={onSend}>
          {common('actions.send')}
        </AppButton>
      </div>
    </div>
  )
}
