import type { ReactNode } from 'react'
import {
  bottomSheetClass,
  Sheet,
  SheetContent,
  SheetDescription,
  SheetGrab,
  SheetTitle,
  sheetBodyClass,
  sheetTitleClass,
} from '#ui/overlays/Sheet.tsx'
import { isOnToast } from '#ui/overlays/toast-press.ts'
import '../texts.ts'

export interface SheetProps {
  open: boolean
  onOpenChange: (open: boolean) => void
}

interface SettingsSheetProps extends SheetProps {
  title: string
  /** Describes the sheet, and stands at its end. */
  note: string
  /** The body shows these words itself, in another place. */
  hideNote?: boolean
  children?: ReactNode
}

/** The frame that the sheets of the settings share. */
export function SettingsSheet({ title, note, hideNote, children, ...sheet }: SettingsSheetProps) {
  return (
    <Sheet {...sheet}>
      <SheetContent
        side="bottom"
        className={bottomSheetClass}
        onInteractOutside={(event) => {
          if (isOnToast(event)) event.preventDefault()
        }}
      >
        <SheetGrab />
        <SheetTitle className={`${sheetTitleClass} pe-tap`}>{title}</SheetTitle>
        <div className={`${sheetBodyClass} space-y-3 pb-1`}>
          {children}
          <SheetDescription hidden={hideNote} className="px-1">
            {note}
          </SheetDescription>
        </div>
      </SheetContent>
    </Sheet>
  )
}
