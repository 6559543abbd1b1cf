import { useTranslation } from 'react-i18next'
import { Sheet } from '#ui/overlays/Sheet.tsx'
import { SheetContent } from '#ui/overlays/SheetContent.tsx'
import { SheetGrab } from '#ui/overlays/SheetGrab.tsx'
import { SheetTitle } from '#ui/overlays/SheetTitle.tsx'
import { bottomSheetClass, sheetBodyClass, sheetTitleClass } from '#ui/overlays/sheet-classes.ts'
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
