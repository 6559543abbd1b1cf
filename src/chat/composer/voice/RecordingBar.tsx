import { Square } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useOverlayCloser } from '#ui/overlays/use-overlay-closer.ts'
import { localizeDigits } from '#ui/time/format.ts'
import { fieldClass, roundButtonClass } from '../composer-classes.ts'

interface RecordingBarProps {
  startedAt: number
  onFinish: () => void
  onCancel: () => void
}

/** Lies over the field while somebody speaks. A press anywhere else, or a step back, ends it. */
export function RecordingBar({ startedAt, onFinish, onCancel }: RecordingBarProps) {
  const { t } = useTranslation('chat')
  const { t: common } = useTranslation()
  const bar = useRef<HTMLDivElement>(null)
  const stop = useRef<HTMLButtonElement>(null)
  useOverlayCloser(true, onFinish)
  useEffect(() => stop.current?.focus(), [])
  useEffect(() => {
    const finishOutside = ({ target }: MouseEvent) => {
      if (!bar.current?.contains(target as Node)) onFinish()
    }
    document.addEventListener('mousedown', finishOutside, true)
    return () => document.removeEventListener('mousedown', finishOutside, true)
  }, [onFinish])
  return (
    <div ref={bar} className="absolute inset-x-0 bottom-0 flex items-end gap-2">
      <div className={`${fieldClass} min-h-tap flex-wrap items-center gap-x-2.5 ps-4`}>
        <span
          aria-hidden="true"
          className="size-2.5 flex-none rounded-pill bg-error motion-safe:animate-pulse"
        />
        <RecordingClock startedAt={startedAt} />
        <span className="hidden min-w-0 flex-1 truncate text-small text-text-muted small:block">
          {t('composer.clickOutsideToCancel')}
        </span>
        <button
          type="button"
          onClick={onCancel}
          className="ms-auto h-tap flex-none rounded-pill px-4 font-semibold leading-tight text-teal"
        >
          {common('actions.cancel')}
        </button>
      </div>
      <button
        ref={stop}
        type="button"
        aria-label={t('composer.stopRecording')}
        onClick={onFinish}
        className={roundButtonClass}
      >
        <Square aria-hidden="true" size={18} fill="currentColor" />
      </button>
    </div>
  )
}

const TICK_MS = 200

/** Minutes, seconds and hundredths, such as 01:05,40. */
function clockText(milliseconds: number): string {
  const hundredths = Math.floor(Math.max(0, milliseconds) / 10)
  const twoDigits = (value: number) => String(value).padStart(2, '0')
  const [minutes, seconds] = [Math.floor(hundredths / 6000), Math.floor(hundredths / 100) % 60]
  return `${twoDigits(minutes)}:${twoDigits(seconds)},${twoDigits(hundredths % 100)}`
}

function RecordingClock({ startedAt }: { startedAt: number }) {
  const { language } = useTranslation().i18n
  const [now, setNow] = useState(startedAt)
  useEffect(() => {
    const ticker = setInterval(() => setNow(Date.now()), TICK_MS)
    return () => clearInterval(ticker)
  }, [])
  return (
    <bdi dir="ltr" role="timer" className="py-1.5 font-medium tabular-nums">
      {localizeDigits(clockText(now - startedAt), language)}
    </bdi>
  )
}
