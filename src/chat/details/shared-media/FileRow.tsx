import { FileText } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { formatDayMonth } from '#ui/time/format.ts'
import { fileKindColours } from '../../media/file-labels.ts'
import { fileKindOf, formatByteSize, type SharedMediaItem } from './shared-media.ts'
import { useTileAddress } from './use-tile-address.ts'

export function FileRow({ item }: { item: SharedMediaItem }) {
  const { t, i18n } = useTranslation('details')
  const { ref, address } = useTileAddress(item.attachmentId)
  const open = () => {
    if (address) window.open(address, '_blank', 'noopener,noreferrer')
  }
  return (
    <div ref={ref} className="flex min-h-[3.75rem] items-center gap-3 px-3 py-2">
      <span
        aria-hidden="true"
        className={`grid size-10 flex-none place-items-center rounded-sm ${fileKindColours[fileKindOf(item)]}`}
      >
        <FileText size={20} />
      </span>
      <span className="min-w-0 flex-1">
        <bdi dir="ltr" className="block truncate text-small font-semibold rtl:text-right">
          {item.name || 'file'}
        </bdi>
        <span className="block text-caption text-text-muted">
          <bdi dir="ltr">{formatByteSize(item.size ?? 0, i18n.language)}</bdi>
          {' · '}
          {formatDayMonth(item.createdAt, i18n.language)}
        </span>
      </span>
      <AppButton size="sm" variant="text" disabled={!address} onClick={open}>
        {t('openFile')}
      </AppButton>
    </div>
  )
}
