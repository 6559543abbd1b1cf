import { Download, FileText, Mic } from 'lucide-react'
import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { Spinner } from '#ui/status/Spinner.tsx'
import { useAttachmentUrl } from '#uploads/stored/use-attachment-url.ts'
import { useSaving } from '../../media/use-saving.ts'
import { VoiceNotePlayer } from '../../media/voice/VoiceNotePlayer.tsx'
import { type GalleryItem, isAudioKind, isImageKind, isVideoKind } from './gallery-items.ts'
import { MediaLayer } from './MediaLayer.tsx'
import { ShownMedia } from './ShownMedia.tsx'

interface GalleryLightboxProps {
  item: GalleryItem
  onClose: () => void
}

export function GalleryLightbox({ item, onClose }: GalleryLightboxProps) {
  const { t } = useTranslation('chat')
  const { id, kind, name } = item
  const address = useAttachmentUrl(id)
  const { isSaving, save } = useSaving({ attachmentId: item.id, name: item.name })
  const content = () => {
    if (isImageKind(kind) || isVideoKind(kind)) {
      return <ShownMedia attachmentId={id} {...{ kind, address, name }} />
    }
    if (isAudioKind(kind)) {
      return (
        <FilePanel icon={<Mic size={40} />} name={name}>
          {/* The look of an own note is the one for a dark ground. */}
          {address && <VoiceNotePlayer src={address} duration={0} isOwn wasAskedFor />}
        </FilePanel>
      )
    }
    return (
      <FilePanel icon={<FileText size={40} />} name={name}>
        <AppButton variant="primary" busy={isSaving} onClick={save}>
          <Download aria-hidden="true" size={20} />
          {t('gallery.downloadFile')}
        </AppButton>
      </FilePanel>
    )
  }
  return (
    <MediaLayer
      label={name}
      closeLabel={t('gallery.close')}
      onClose={onClose}
      actions={
        <IconButton aria-label={t('gallery.download')} disabled={isSaving} onClick={save}>
          {isSaving ? <Spinner size={22} /> : <Download aria-hidden="true" size={22} />}
        </IconButton>
      }
    >
      {content()}
    </MediaLayer>
  )
}

interface FilePanelProps {
  icon: ReactNode
  name: string
  children: ReactNode
}

function FilePanel({ icon, name, children }: FilePanelProps) {
  return (
    <div className="flex max-w-full flex-col items-center gap-4 rounded-card bg-card p-6 text-text">
      <span
        aria-hidden="true"
        className="grid size-20 place-items-center rounded-card bg-sage-tint text-sage-text"
      >
        {icon}
      </span>
      <bdi dir="ltr" className="max-w-full font-semibold [overflow-wrap:anywhere]">
        {name}
      </bdi>
      {children}
    </div>
  )
}
