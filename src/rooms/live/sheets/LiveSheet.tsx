import type { ReactNode } from 'react'
import { mergeClassNames } from '#ui/class-names.ts'
import { ToggleSwitch } from '#ui/controls/ToggleSwitch.tsx'
import {
  bottomSheetClass,
  Sheet,
  SheetContent,
  SheetDescription,
  SheetGrab,
  SheetTitle,
  sheetTitleClass,
} from '#ui/overlays/Sheet.tsx'

export interface SheetProps {
  open: boolean
  onOpenChange(open: boolean): void
}

interface LiveSheetProps extends SheetProps {
  title: string
  description: string
  /** Else only assistive technology is told. */
  showsDescription?: boolean
  className?: string
  children?: ReactNode
}

/** For a list in a sheet, which leaves the upper part of the stage in sight. */
export const shortListClass =
  '-mx-5 max-h-[calc(var(--qu-viewport-h)*0.56)] overflow-y-auto overscroll-contain px-5 -outline-offset-2'

export function LiveSheet({
  title,
  description,
  showsDescription,
  className,
  children,
  ...sheet
}: LiveSheetProps) {
  return (
    <Sheet {...sheet}>
      <SheetContent side="bottom" className={mergeClassNames(bottomSheetClass, className)}>
        <SheetGrab />
        <SheetTitle className={`${sheetTitleClass} pe-tap`}>{title}</SheetTitle>
        <SheetDescription className={showsDescription ? 'pb-4' : 'sr-only'}>
          {description}
        </SheetDescription>
        {children}
      </SheetContent>
    </Sheet>
  )
}

export function SheetSwitch(props: Parameters<typeof ToggleSwitch>[0]) {
  return (
    <div className="flex min-h-14 items-center justify-between gap-3">
      <span aria-hidden="true">{props.label}</span>
      <ToggleSwitch {...props} />
    </div>
  )
}
