/*
 * Shows one sheet with a short list of languages at whichever side it is given, along with the
 * button that opens it. The open state lives here, so several of these can stand next to each
 * other and work apart. The button sets it to true, and the sheet reports its own changes through
 * the same setter.
 */
import { Check } from 'lucide-react'
import { type ComponentProps, useState } from 'react'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import {
  bottomSheetClass,
  Sheet,
  SheetContent,
  SheetDescription,
  SheetGrab,
  SheetTitle,
  sheetTitleClass,
} from '#ui/overlays/Sheet.tsx'
import { useOverlayTexts } from './overlay-texts.ts'

interface KitSideSheetProps {
  /**
   * Taken from the props of SheetContent, so the sides allowed here follow that component.
   */
  side: ComponentProps<typeof SheetContent>['side']
  label: string
}

/** A plain sheet at any side, with the button that opens it. */
export function KitSideSheet({ side, label }: KitSideSheetProps) {
  const text = useOverlayTexts()
  const [isOpen, setOpen] = useState(false)
  // A bottom sheet alone gets the extra class and the grab handle. For 'top', the class is an
  // empty string and no handle is drawn.
  const isBottom = side === 'bottom'
  return (
    <>
      <AppButton onClick={() => setOpen(true)}>{label}</AppButton>
      <Sheet open={isOpen} onOpenChange={setOpen}>
        <SheetContent side={side} className={isBottom ? bottomSheetClass : ''}>
          {isBottom && <SheetGrab />}
          <SheetTitle className={sheetTitleClass}>{text.language}</SheetTitle>
          <ListGroup className="flex-none">
            <ListRow title="English" caption="Left-to-right" lang="en" dir="ltr" />
            <ListRow
              title="فارسی"
              caption="راست‌به‌چپ"
              lang="fa"
              dir="rtl"
              trailing={<Check size={20} className="text-heading" />}
              className="bg-accent"
            />
          </ListGroup>
          <SheetDescription className="px-1 pt-3">{text.languageNote}</SheetDescription>
        </SheetContent>
      </Sheet>
    </>
  )
}
