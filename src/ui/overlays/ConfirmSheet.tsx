/*
 * Asks for a yes or no in a sheet at the bottom edge, with optional text, a list and an error
 * above the two buttons. The caller owns the open state: the sheet only reports the wish to close,
 * and `change` holds that back while work is running. Confirming takes another path, straight to
 * `onConfirm`, and leaves the sheet open.
 */
import type { ReactNode } from 'react'
import { AppButton } from '../controls/AppButton.tsx'
import { ProblemNotice } from '../status/ProblemNotice.tsx'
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

interface ConfirmSheetProps {
  open: boolean
  /**
   * Must set `open` to false in answer to false, or the sheet stays: a given `open` wins over the
   * state that `OverlayRoot` keeps.
   */
  onOpenChange: (open: boolean) => void
  title: ReactNode
  description?: ReactNode
  /** What will happen, one thing a line. */
  points?: readonly ReactNode[]
  confirmLabel: ReactNode
  cancelLabel: ReactNode
  /** Does not close the sheet: whoever opened it does, once the work is done. */
  onConfirm: () => void
  tone?: 'danger' | 'brand'
  busy?: boolean
  /**
   * Blocks the confirm button alone; cancelling still works, unlike with `busy`.
   */
  confirmDisabled?: boolean
  error?: ReactNode
  /** Nobody can tell yet whether it has failed. */
  isUnsure?: boolean
  children?: ReactNode
}

/** Asks before something is done that matters. While busy it stays open. */
export function ConfirmSheet({
  open,
  onOpenChange,
  title,
  description,
  points = [],
  confirmLabel,
  cancelLabel,
  onConfirm,
  tone = 'danger',
  busy = false,
  confirmDisabled = false,
  error,
  isUnsure,
  children,
}: ConfirmSheetProps) {
  // The cancel button, a press beside the sheet and a drag all come through here, so one check
  // covers them. With `busy` true, `change(false)` does nothing, while `change(true)` is still
  // passed on.
  const change = (next: boolean) => {
    if (next || !busy) onOpenChange(next)
  }
  // Without this check an empty body would still take up its margin. `isUnsure` does not count: it
  // only qualifies an `error`.
  const hasBody = Boolean(description || points.length > 0 || children || error)
  return (
    <Sheet open={open} onOpenChange={change}>
      <SheetContent
        side="bottom"
        hideClose
        role="alertdialog"
        className={`${bottomSheetClass} break-words`}
      >
        <SheetGrab />
        <SheetTitle className={sheetTitleClass}>{title}</SheetTitle>
        {hasBody && (
          <div className={`${sheetBodyClass} mb-4 space-y-3`}>
            {description && <SheetDescription>{description}</SheetDescription>}
            {points.length > 0 && (
              <ul className="list-disc space-y-2 ps-5 text-text-secondary marker:text-sage">
                {points.map((point, index) => (
                  // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes its order.
                  <li key={index}>{point}</li>
                ))}
              </ul>
            )}
            {children}
            <ProblemNotice isUnsure={isUnsure}>{error}</ProblemNotice>
          </div>
        )}
        <div className="flex flex-none flex-col gap-2">
          <AppButton
            variant={tone}
            size="lg"
            block
            busy={busy}
            disabled={confirmDisabled}
            onClick={onConfirm}
          >
            {confirmLabel}
          </AppButton>
          <AppButton
            data-initial-focus=""
            size="lg"
            block
            disabled={busy}
            onClick={() => change(false)}
          >
            {cancelLabel}
          </AppButton>
        </div>
      </SheetContent>
    </Sheet>
  )
}
