/*
 * Draws a file as a card that is itself the download link, with its name, type and size. The
 * labels and the colours come from `file-labels.ts`, which judges by name and MIME type together;
 * the caller must already have an address.
 */
import { FileText } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { mergeClassNames } from '#ui/class-names.ts'
import {
  attachmentFileKind,
  fileKindColours,
  fileTypeLabel,
  formatFileSize,
} from './file-labels.ts'

interface FileCardProps {
  name: string
  mime?: string | null
  size?: number | null
  address: string
  className?: string
}

export function FileCard({ name, mime, size, address, className }: FileCardProps) {
  const { t } = useTranslation('chat')
  // Empty parts are dropped before joining: 'archive.tar.gz' of 0 bytes reads "GZ · 0 B", and with
  // a size of null only "GZ".
  const details = [fileTypeLabel(name, mime, t), formatFileSize(size)].filter(Boolean)
  return (
    <a
      href={address}
      download={name}
      target="_blank"
      rel="noopener noreferrer"
      title={name}
      className={mergeClassNames(
        'flex w-fit min-w-0 max-w-full items-center gap-3 rounded-field border border-hairline bg-card px-3 py-2.5 text-text',
        className,
      )}
    >
      <span
        className={mergeClassNames(
          'grid size-10 flex-none place-items-center rounded-sm',
          fileKindColours[attachmentFileKind(name, mime)],
        )}
      >
        <FileText aria-hidden="true" size={20} />
      </span>
      <span dir="ltr" className="min-w-0 rtl:text-right">
        <span className="block truncate text-small font-semibold">{name}</span>
        <span className="block text-micro text-text-muted">{details.join(' · ')}</span>
      </span>
    </a>
  )
}
