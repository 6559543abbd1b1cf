import { useTranslation } from 'react-i18next'
import { formatDuration } from '#ui/time/format.ts'
import { TilePreview } from '../../media/TilePreview.tsx'
import { PlayMark } from './PlayMark.tsx'
import type { SharedMediaItem } from './shared-media.ts'
import { useTileAddress } from './use-tile-address.ts'

interface MediaTileProps {
  item: SharedMediaItem
  onPress: () => void
}

export function MediaTile({ item, onPress }: MediaTileProps) {
  const { t, i18n } = useTranslation('chat')
  const { ref, isNear, shown, renew } = useTileAddress(item.attachmentId)
  const { kind, name, durationMs } = item
  const isVideo = kind === 'video'
  return (
    <button
      ref={ref}
      type="button"
      aria-label={t('media.openNamed', { name: name || t('media.attachment') })}
      onClick={onPress}
      className={`relative aspect-square overflow-hidden rounded-sm ${shown ? 'bg-cream-warm' : 'qu-skeleton'}`}
    >
      {shown && (isNear || !isVideo) && (
        <TilePreview kind={kind} address={shown} name={name ?? ''} onError={renew} />
      )}
      {shown && isVideo && <PlayMark />}
      {isVideo && typeof durationMs === 'number' && (
        <bdi
          dir="ltr"
          className="absolute bottom-1 end-1 rounded-tail bg-own px-1 text-micro tabular-nums text-on-dark"
        >
          {formatDuration(durationMs, i18n.language)}
        </bdi>
      )}
    </button>
  )
}
