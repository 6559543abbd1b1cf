import { Download, FileText, Mic } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { Spinner } from '#ui/status/Spinner.tsx'
import {
  attachmentFileKind,
  fileKindColours,
  fileTypeLabel,
  formatFileSize,
} from '../../media/file-labels.ts'
import { TilePreview } from '../../media/TilePreview.tsx'
import { useSaving } from '../../media/use-saving.ts'
import { type GalleryItem, isAudioKind, isImageKind, isVideoKind } from './gallery-items.ts'
import { PlayMark } from './PlayMark.tsx'
import { useTileAddress } from './use-tile-address.ts'

interface GalleryTileProps {
  item: GalleryItem
  onClick: () => void
}

export function GalleryTile({ item, onClick }: GalleryTileProps) {
  const { t } = useTranslation('chat')
  const { ref, isNear, shown, renew } = useTileAddress(item.id)
  const { isSaving, save } = useSaving({ attachmentId: item.id, name: item.name })
  const [hasFailed, setFailed] = useState(false)
  const isVideo = isVideoKind(item.kind)
  const hasPicture = Boolean(shown) && !hasFailed && (isVideo || isImageKind(item.kind))
  return (
    <div ref={ref} className="group relative aspect-square">
      <button
        type="button"
        aria-label={t('media.openNamed', { name: item.name })}
        onClick={onClick}
        className="relative block size-full overflow-hidden rounded-field border border-hairline bg-cream-warm"
      >
        {hasPicture ? (
          <span className="absolute inset-0 transition-transform duration-base group-hover:scale-[1.03]">
            {shown && (isNear || !isVideo) && (
              <TilePreview
                kind={item.kind}
                address={shown}
                name={item.name}
                onError={() => {
                  if (!renew()) setFailed(true)
                }}
              />
            )}
            {isVideo && <PlayMark />}
          </span>
        ) : (
          <FileFace item={item} />
        )}
      </button>
      <IconButton
        aria-label={t('gallery.download')}
        disabled={isSaving}
        onClick={save}
        className="qu-hit absolute end-2 top-2 size-9 rounded-pill bg-card opacity-0 shadow-float transition-opacity focus-visible:opacity-100 group-hover:opacity-100 [@media(hover:none)]:opacity-100"
      >
        {isSaving ? <Spinner size={18} /> : <Download aria-hidden="true" size={18} />}
      </IconButton>
    </div>
  )
}

/** What a file is called, of what kind it is, and how large. */
function FileFace({ item }: { item: GalleryItem }) {
  const { t } = useTranslation('chat')
  const { kind, name, mime, size } = item
  const Icon = isAudioKind(kind) ? Mic : FileText
  const details = [fileTypeLabel(name, mime, t), formatFileSize(size)].filter(Boolean)
  return (
    <span className="flex size-full flex-col items-center justify-center gap-1.5 bg-card p-3 text-center">
      <span
        aria-hidden="true"
        className={`grid size-12 flex-none place-items-center rounded-sm ${fileKindColours[attachmentFileKind(name, mime)]}`}
      >
        <Icon size={22} />
      </span>
      <span dir="ltr" className="max-w-full truncate text-small font-semibold">
        {name}
      </span>
      <span dir="ltr" className="text-micro text-text-muted">
        {details.join(' · ')}
      </span>
    </span>
  )
}
