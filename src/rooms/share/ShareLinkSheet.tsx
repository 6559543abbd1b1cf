import { Copy } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { copyText } from '#core/page/copy-text.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { DetailSheet } from '#ui/overlays/DetailSheet.tsx'
import { SheetDescription } from '#ui/overlays/Sheet.tsx'
import { toast } from '#ui/toast.ts'
import '../texts.ts'

interface ShareLinkSheetProps {
  /** Those of a room, or of an event. */
  texts: 'share' | 'eventShare'
  url: string
  displayUrl: string
  onClose: () => void
}

export function ShareLinkSheet({ texts, url, displayUrl, onClose }: ShareLinkSheetProps) {
  const { t } = useTranslation('rooms')
  async function copy() {
    if (await copyText(url)) toast.success(t(`${texts}.copiedToast`))
  }
  return (
    <DetailSheet title={t(`${texts}.title`)} onClose={onClose}>
      <p
        dir="ltr"
        className="select-all rounded-field bg-cream-warm px-3.5 py-3 [overflow-wrap:anywhere]"
      >
        {displayUrl}
      </p>
      <AppButton variant="brand" size="lg" block className="my-3" onClick={() => void copy()}>
        <Copy aria-hidden="true" size={20} />
        {t(`${texts}.copyLink`)}
      </AppButton>
      <SheetDescription className="text-small text-text-muted">
        {t(`${texts}.note`)}
      </SheetDescription>
    </DetailSheet>
  )
}
