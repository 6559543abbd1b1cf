import { Camera, FileText, Film, Image, Video } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { ActionSheet } from '#ui/overlays/ActionSheet.tsx'
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '#ui/overlays/Dialog.tsx'
import { type AttachmentSource, attachmentSources } from './attachment-sources.ts'

const ICONS = {
  camera: Camera,
  photoLibrary: Image,
  recordVideo: Video,
  videoLibrary: Film,
  document: FileText,
}

interface AttachmentSourceSheetProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  onChoose: (source: AttachmentSource) => void
}

/** Asks where the files come from: at the lower edge of a phone, in the middle of a wide screen. */
export function AttachmentSourceSheet({
  open,
  onOpenChange,
  onChoose,
}: AttachmentSourceSheetProps) {
  const { t } = useTranslation('chat')
  const title = t('composer.attachSheet.title')
  const options = attachmentSources.map((source) => {
    const Icon = ICONS[source.key]
    return {
      key: source.key,
      icon: <Icon />,
      title: t(`composer.attachSheet.${source.key}`),
      chevron: false,
      onSelect: () => onChoose(source),
    }
  })
  if (!matchMedia('(min-width: 640px)').matches) {
    return <ActionSheet {...{ open, onOpenChange, title, options }} />
  }
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent aria-describedby={undefined} className="small:max-w-[24rem]">
        <DialogHeader>
          <DialogTitle>{title}</DialogTitle>
        </DialogHeader>
        <ListGroup variant="list" className="flex-none">
          {options.map(({ key, onSelect, ...row }) => (
            <ListRow
              key={key}
              {...row}
              onClick={() => {
                onOpenChange(false)
                onSelect()
              }}
            />
          ))}
        </ListGroup>
      </DialogContent>
    </Dialog>
  )
}
