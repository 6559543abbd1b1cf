import { DotJoined } from '#ui/text/DotJoined.tsx'
import { formatDayMonth, formatTime } from '#ui/time/format.ts'

export function EventStart({ startAt, lang }: { startAt: string; lang: string }) {
  return (
    <bdi>
      <DotJoined parts={[formatDayMonth(startAt, lang), formatTime(startAt, lang)]} />
    </bdi>
  )
}
