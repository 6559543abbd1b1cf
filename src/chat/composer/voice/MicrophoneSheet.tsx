import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import {
  bottomSheetClass,
  Sheet,
  SheetContent,
  SheetDescription,
  SheetGrab,
  SheetTitle,
  sheetTitleClass,
} from '#ui/overlays/Sheet.tsx'

interface MicrophoneSheetProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  onContinue: () => void
}

/** Explains what the microphone is for, before the browser's own question. */
export function MicrophoneSheet({ open, onOpenChange, onContinue }: MicrophoneSheetProps) {
  const { t } = useTranslation('chat')
  return (
    <Sheet open={open} onOpenChange={onOpenChange}>
      <SheetContent side="bottom" hideClose className={bottomSheetClass}>
        <SheetGrab />
        <SheetTitle className={`${sheetTitleClass} pb-2`}>
          {t('composer.micExplainTitle')}
        </SheetTitle>
        <SheetDescription className="pb-6">{t('composer.micExplainBody')}</SheetDescription>
        <div className="flex flex-none flex-col gap-2">
          <AppButton variant="brand" size="lg" block onClick={onContinue}>
            {t('composer.micExplainContinue')}
          </AppButton>
          <AppButton size="lg" block onClick={() => onOpenChange(false)}>
            {t('composer.micExplainCancel')}
          </AppButton>
        </div>
      </SheetContent>
    </Sheet>
  )
}
