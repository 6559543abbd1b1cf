/*
 * Draws one file of an outgoing message, either as a preview picture or video, or as a line with
 * an icon and the file's length or name. `isUploading` merely adds a spinner, over the preview or
 * at the end of the line.
 */
import { File, Mic } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import type { OutgoingFile } from '#realtime/outbox/outbox-store.ts'
import { Spinner } from '#ui/status/Spinner.tsx'
import { formatDuration } from '#ui/time/format.ts'

interface OutgoingFileViewProps {
  file: OutgoingFile
  isUploading: boolean
}

/** A file of a message on its way, as it lies on this device. */
export function OutgoingFileView({ file, isUploading }: OutgoingFileViewProps) {
  const { i18n } = useTranslation()
  const { kind, previewUrl, extraMeta } = file
  // Both parts must hold: an image whose `previewUrl` is missing or empty is shown by its name in
  // the line below.
  if (previewUrl && (kind === 'image' || kind === 'video')) {
    const look = 'max-h-48 w-full object-cover'
    return (
      <div className="relative -mx-2.5 -mt-1 mb-1.5 w-72 max-w-[calc(100%+1.25rem)] overflow-hidden rounded-sm bg-own-well">
        {kind === 'image' ? (
          <img src={previewUrl} alt={file.file.name} className={look} />
        ) : (
          <video src={previewUrl} muted playsInline className={look} />
        )}
        {isUploading && (
          <div className="absolute inset-0 grid place-items-center bg-scrim">
            <Spinner size={22} />
          </div>
        )}
      </div>
    )
  }
  const isSound = kind === 'voice' || kind === 'audio'
  const Icon = isSound ? Mic : File
  // A voice file with a `durationMs` of 65000 shows its formatted length; without that number it
  // shows its name, as does any file that is not sound.
  const durationMs = isSound ? extraMeta?.durationMs : undefined
  return (
    <div className="my-1 flex items-center gap-2 rounded-sm border border-own-muted px-2.5 py-2 text-small">
      <Icon aria-hidden="true" size={18} className="flex-none" />
      {typeof durationMs === 'number' ? (
        <bdi dir="ltr" className="flex-1">
          {formatDuration(durationMs, i18n.language)}
        </bdi>
      ) : (
        <bdi className="min-w-0 flex-1 truncate">{file.file.name}</bdi>
      )}
      {isUploading && <Spinner size={18} />}
    </div>
  )
}
