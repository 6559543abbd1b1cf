/*
 * Covers the page with a dialog of its own making and stacks other layers on it: a details sheet,
 * a question opened from that sheet, a toast, and a lock. It is drawn into the body, and the
 * layers are its children in React, so they go when it is unmounted. The parent mounts it to open
 * it and takes it away when onClose is called.
 */
import { useState } from 'react'
import { createPortal } from 'react-dom'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { ConfirmSheet } from '#ui/overlays/ConfirmSheet.tsx'
import { useFocusTrap } from '#ui/overlays/focus-trap.ts'
import {
  bottomSheetClass,
  Sheet,
  SheetContent,
  SheetGrab,
  SheetTitle,
  sheetTitleClass,
} from '#ui/overlays/Sheet.tsx'
import { toast } from '#ui/toast.ts'
import { KitLock } from './KitLock.tsx'
import { useOverlayTexts } from './overlay-texts.ts'

/** An overlay drawn by a screen, with sheets, questions and toasts above it. */
export function KitViewer({ onClose }: { onClose: () => void }) {
  const text = useOverlayTexts()
  // Three separate flags, unlike the single value in KitSheets, because these layers lie on top of
  // each other. Opening the question or the lock leaves the details sheet open beneath it.
  const [hasDetails, setDetails] = useState(false)
  const [isAsking, setAsking] = useState(false)
  const [isLocked, setLocked] = useState(false)
  // Escape ends in the same onClose as the close button, so both ways out behave alike.
  const viewer = useFocusTrap({ onEscape: onClose })
  // Closes just the question, so the details sheet and the viewer remain. Nothing is removed: the
  // toast reports it, and its undo button answers with a second toast.
  const remove = () => {
    setAsking(false)
    toast(text.deleted, { action: { label: text.undo, onClick: () => toast(text.saved) } })
  }
  return createPortal(
    <div
      ref={viewer}
      role="dialog"
      aria-label={text.picture}
      className="fixed inset-0 z-overlay flex flex-col items-center justify-center gap-3 bg-brand"
    >
      <AppButton onClick={onClose} className="bg-card">
        {text.close}
      </AppButton>
      <AppButton data-initial-focus="" onClick={() => setDetails(true)} className="bg-card">
        {text.details}
      </AppButton>
      <Sheet open={hasDetails} onOpenChange={setDetails}>
        <SheetContent side="bottom" className={bottomSheetClass}>
          <SheetGrab />
          <SheetTitle className={sheetTitleClass}>{text.details}</SheetTitle>
          <div className="flex flex-wrap gap-2">
            <AppButton onClick={() => setAsking(true)}>{text.delete}</AppButton>
            <AppButton onClick={() => setLocked(true)}>{text.lock}</AppButton>
          </div>
        </SheetContent>
      </Sheet>
      <ConfirmSheet
        open={isAsking}
        onOpenChange={setAsking}
        title={text.deleteTitle}
        description={text.deleteBody}
        confirmLabel={text.delete}
        cancelLabel={text.keep}
        onConfirm={remove}
      />
      {isLocked && <KitLock onUnlock={() => setLocked(false)} />}
    </div>,
    document.body,
  )
}
