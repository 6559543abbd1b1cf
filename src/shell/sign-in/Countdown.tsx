import { useTranslation } from 'react-i18next'
import { formatDuration } from '#ui/time/format.ts'
import { useNow } from '#ui/time/use-now.ts'

/** The time that is left; only this text is drawn anew every second. */
export function Countdown({ until }: { until: number }) {
  const { i18n } = useTranslation()
  const now = useNow(1000)
  const seconds = Math.max(0, Math.ceil((until - now) / 1000))
  return <bdi dir="ltr">{formatDuration(seconds * 1000, i18n.language)}</bdi>
}
