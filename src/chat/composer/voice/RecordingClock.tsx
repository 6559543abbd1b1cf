import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { localizeDigits } from '#ui/time/format.ts'

const TICK_MS = 200

/** Minutes, seconds and hundredths, such as 01:05,40. */
function clockText(milliseconds: number): string {
  const hundredths = Math.floor(Math.max(0, milliseconds) / 10)
  const twoDigits = (value: number) => String(value).padStart(2, '0')
  const [minutes, seconds] = [Math.floor(hundredths / 6000), Math.floor(hundredths / 100) % 60]
  return `${twoDigits(minutes)}:${twoDigits(seconds)},${twoDigits(hundredths % 100)}`
}

export function RecordingClock({ startedAt }: { startedAt: number }) {
  const { language } = useTranslation().i18n
  const [now, setNow] = useState(startedAt)
  useEffect(() => {
    const ticker = setInterval(() => setNow(Date.now()), TICK_MS)
    return () => clearInterval(ticker)
  }, [])
  return (
    <bdi dir="ltr" role="timer" className="font-medium tabular-nums">
      {localizeDigits(clockText(now - startedAt), language)}
    </bdi>
  )
}
