import { useTranslation } from 'react-i18next'
import { formatDayMonth, formatTime } from '#ui/time/format.ts'
import { useAttachmentUrl } from '#uploads/stored/use-attachment-url.ts'
import { MediaLayer } from './MediaLayer.tsx'
import { ShownMedia } from './ShownMedia.tsx'
import type { SharedMediaItem } from './shared-media.ts'

interface SharedMediaViewerProps {
  item: SharedMediaItem
  sender: string
  onClose: () => void
}

export function SharedMediaViewer({ item, sender, onClose }: SharedMediaViewerProps) {
  const { t, i18n } = useTranslation('details')
  const address = useAttachmentUrl(item.attachmentId)
  const { kind, attachmentId, name, createdAt } = item
  return (
    <MediaLayer
      label={name || t('mediaTitle')}
      closeLabel={t('close')}
      onClose={onClose}
      caption={
        <>
          {t('sharedBy')} <bdi>{sender}</bdi> · {formatDayMonth(createdAt, i18n.language)} ·{' '}
          {formatTime(createdAt, i18n.language)}
        </>
      }
    >
      <ShownMedia {...{ kind, attachmentId, address }} name={name ?? ''} />
    </MediaLayer>
  )
}
