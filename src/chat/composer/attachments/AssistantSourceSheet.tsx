import { Camera, FileText, Image } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { ActionSheet } from '#ui/overlays/ActionSheet.tsx'
import { type AttachmentSource, assistantSources } from './attachment-sources.ts'

const LOOKS = {
  camera: { Icon: Camera, label: 'composer.botSheetCamera' },
  gallery: { Icon: Image, label: 'composer.botSheetGallery' },
  pdf: { Icon: FileText, label: 'composer.botSheetPdf' },
} as const

interface AssistantSourceSheetProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  onChoose: (source: AttachmentSource) => void
}

/** Asks where the photo or the PDF for the assistant comes from. */
export function AssistantSourceSheet({ onChoose, ...sheet }: AssistantSourceSheetProps) {
  const { t } = useTranslation('chat')
  return (
    <ActionSheet
      {...sheet}
      title={t('composer.botSheetTitle')}
      description={t('composer.botAttachTypes')}
      options={assistantSources.map((source) => {
        const { Icon, label } = LOOKS[source.key]
        return {
          key: source.key,
          icon: <Icon />,
          title: t(label),
          chevron: false,
          onSelect: () => onChoose(source),
        }
      })}
    />
  )
}
