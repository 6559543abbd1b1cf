import { useTranslation } from 'react-i18next'
import { formatDayMonth } from '#ui/time/format.ts'
import { VoiceNotePlayer } from '../../media/voice/VoiceNotePlayer.tsx'
import type { SharedMediaItem } from './shared-media.ts'
import { useTileAddress } from './use-tile-address.ts'

export function VoiceRow({ item, sender }: { item: SharedMediaItem; sender: string }) {
  const { language } = useTranslation().i18n
  const { ref, shown } = useTileAddress(item.attachmentId)
  const seconds = Math.max(0, Math.round((item.durationMs ?? 0) / 1000))
  return (
    <div ref={ref} className="px-3 py-2.5">
      <span className="mb-1.5 flex justify-between gap-3 text-caption text-text-muted">
        <bdi className="truncate font-semibold">{sender}</bdi>
        {formatDayMonth(item.createdAt, language)}
      </span>
      {shown ? (
        <VoiceNotePlayer src={shown} duration={seconds} />
      ) : (
        <div aria-hidden="true" className="qu-skeleton h-10" />
      )}
    </div>
  )
}
