import type { ComponentProps, ReactNode } from 'react'
import { mergeClassNames } from '../class-names.ts'
import { NotNewestPlace } from '../status/NotNewest.tsx'
import { Eyebrow } from '../text/StyledText.tsx'
import {
  bottomSheetClass,
  Sheet,
  SheetContent,
  SheetDescription,
  SheetGrab,
  SheetTitle,
  sheetBodyClass,
  sheetTitleClass,
} from './Sheet.tsx'
import { isOnToast } from './toast-press.ts'

interface DetailSheetProps {
  title: ReactNode
  /** A few small words above the title. */
  kicker?: ReactNode
  /** How things stand, below the title. */
  status?: ReactNode
  /** Stays in place below the scrolling body. */
  footer?: ReactNode
  busy?: boolean
  /** The sheet holds unsent work: a press beside it, as to put a keyboard away, must not close it. */
  holdsWork?: boolean
  /** As high as a sheet can be, whatever it holds. */
  tall?: boolean
  /** While busy the X does nothing: `disabled` shows that, and `onClick` can close all the same. */
  closeButton?: ComponentProps<typeof SheetContent>['closeButton']
  onClose: () => void
  testId?: string
  children?: ReactNode
}

/** A sheet that shows one thing in full. It is open for as long as it is drawn. */
export function DetailSheet(props: DetailSheetProps) {
  const { title, kicker, status, footer, busy = false, tall = false, testId, children } = props
  return (
    <Sheet open onOpenChange={(open) => !open && !busy && props.onClose()}>
      <SheetContent
        side="bottom"
        data-testid={testId}
        closeButton={props.closeButton}
        className={mergeClassNames(
          bottomSheetClass,
          '[overflow-wrap:anywhere]',
          tall && 'h-[var(--qu-sheet-h)]',
        )}
        onInteractOutside={(event) => {
          if (props.holdsWork || isOnToast(event)) event.preventDefault()
        }}
      >
        <SheetGrab />
        <div className="flex-none pb-4 pe-tap pt-1.5">
          {kicker && <Eyebrow>{kicker}</Eyebrow>}
          <SheetTitle className={`${sheetTitleClass} py-0`}>{title}</SheetTitle>
          {status && (
            <SheetDescription asChild>
              <div>{status}</div>
            </SheetDescription>
          )}
        </div>
        <NotNewestPlace className="mb-2 max-h-[max(12vh,104px)] overflow-y-auto low:max-h-none">
          <div className={sheetBodyClass}>{children}</div>
        </NotNewestPlace>
        {footer && <div className="flex-none pt-4">{footer}</div>}
      </SheetContent>
    </Sheet>
  )
}
