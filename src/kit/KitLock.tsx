/*
 * Draws a full-screen dialog straight into the body, so that no parent's clipping or stacking
 * context can hold it below other layers. The component has no open flag: it covers the page for
 * as long as its parent keeps it mounted.
 */
import { createPortal } from 'react-dom'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { TextInput } from '#ui/controls/TextInput.tsx'
import { useFocusTrap } from '#ui/overlays/focus-trap.ts'
import { useOverlayTexts } from './overlay-texts.ts'

/** A cover that lies above everything, as the app lock does, whatever was open when it came. */
export function KitLock({ onUnlock }: { onUnlock: () => void }) {
  const text = useOverlayTexts()
  // No onEscape is passed, unlike in KitViewer, so here onUnlock is called by the button alone.
  const lock = useFocusTrap()
  return createPortal(
    <div
      ref={lock}
      role="dialog"
      aria-label={text.locked}
      className="fixed inset-0 z-lock flex flex-col items-center justify-center gap-4 bg-page px-gutter"
    >
      <p className="text-display font-bold text-heading">{text.locked}</p>
      <TextInput inputMode="numeric" aria-label={text.pin} className="max-w-[12rem]" />
      <AppButton variant="primary" onClick={onUnlock}>
        {text.unlock}
      </AppButton>
    </div>,
    document.body,
  )
}
