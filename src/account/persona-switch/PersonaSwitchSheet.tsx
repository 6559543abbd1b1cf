import { useTranslation } from 'react-i18next'
import {
  bottomSheetClass,
  Sheet,
  SheetContent,
  SheetGrab,
  SheetTitle,
  sheetBodyClass,
  sheetTitleClass,
} from '#ui/overlays/Sheet.tsx'
import { PersonaSwitchList } from './PersonaSwitchList.tsx'

interface PersonaSwitchSheetProps {
  open: boolean
  onOpenChange: (open: boolean) => void
}

export function PersonaSwitchSheet({ open, onOpenChange }: PersonaSwitchSheetProps) {
  const { t } = useTranslation('auth')
  return (
    <Sheet open={open} onOpenChange={onOpenChange}>
      <SheetContent side="bottom" hideClose className={bottomSheetClass}>
        <SheetGrab />
        <SheetTitle className={sheetTitleClass}>{t('persona.switchTitle')}</SheetTitle>
        <div className={sheetBodyClass}>
          <PersonaSwitchList onSwitched={() => onOpenChange(false)} />
        </div>
      </SheetContent>
    </Sheet>
  )
}
