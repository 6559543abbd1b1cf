import type { ComponentProps } from 'react'
import { createPortal } from 'react-dom'
import { mergeClassNames } from '#ui/class-names.ts'
import { useFocusTrap } from '#ui/overlays/focus-trap.ts'

interface CallSurfaceProps extends ComponentProps<'div'> {
  role: 'dialog' | 'alertdialog'
  isVideo?: boolean
  /** Out of sight and reach, while all that is drawn on it goes on. */
  isMinimized?: boolean
  onEscape?: () => void
}

/** The dark ground of a call, over all that was open before it. */
export function CallSurface({
  isVideo = false,
  isMinimized = false,
  onEscape,
  className,
  ...rest
}: CallSurfaceProps) {
  const surface = useFocusTrap({ active: !isMinimized, onEscape })
  return createPortal(
    // biome-ignore lint/a11y/useAriaPropsSupportedByRole: either role is that of a dialog.
    <div
      {...rest}
      ref={surface}
      aria-modal={!isMinimized}
      inert={isMinimized}
      className={mergeClassNames(
        'fixed inset-0 z-overlay flex flex-col overflow-y-auto overflow-x-hidden text-on-dark outline-none [--ring:var(--qu-live-action)]',
        isVideo ? 'bg-call-video' : 'bg-call-voice',
        isMinimized && 'pointer-events-none invisible',
        className,
      )}
    />,
    document.body,
  )
}
