/*
 * Builds centred modal dialogs from the shared overlay parts. `Dialog` holds the open state and
 * hands it down by context, where the trigger, scrim, panel and X find it, so they all have to be
 * drawn inside it. `DialogContent` brings its own portal and scrim; callers add only the header,
 * text and footer.
 */
import { Dialog as Primitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'
import { OverlayClose } from './OverlayClose.tsx'
import { OverlayPanel, type OverlayPanelProps } from './OverlayPanel.tsx'
import { OverlayRoot, type OverlayRootProps } from './OverlayRoot.tsx'
import { OverlayScrim, type OverlayScrimProps } from './OverlayScrim.tsx'

/**
 * Without `open` the root keeps its own state; with it, a press on the trigger only calls
 * `onOpenChange`.
 */
export function Dialog(props: OverlayRootProps) {
  return <OverlayRoot {...props} />
}

export function DialogTrigger(props: ComponentProps<typeof Primitive.Trigger>) {
  return <Primitive.Trigger data-slot="dialog-trigger" {...props} />
}

/** Draws at the end of the page; for screens that put a panel of their own there. @public */
export function DialogPortal(props: ComponentProps<typeof Primitive.Portal>) {
  return <Primitive.Portal {...props} />
}

/** The dimming behind a panel of one's own. @public */
export function DialogOverlay(props: OverlayScrimProps) {
  return <OverlayScrim data-slot="dialog-overlay" {...props} />
}

/** The look of a dialog's panel, centred in what the keyboard leaves of the screen. */
export const dialogPanelClass =
  'left-1/2 top-[calc(50%-var(--qu-keyboard)/2)] flex max-h-[calc(var(--qu-viewport-h)-var(--qu-keyboard)-2rem)] w-[calc(100%-2rem)] -translate-x-1/2 -translate-y-1/2 flex-col gap-4 overflow-y-auto overscroll-contain rounded-sheet p-5 shadow-float small:max-w-[32rem]'

/**
 * Without an edge the panel appears in the middle, and there is no direction to drag it in.
 */
type DialogContentProps = Omit<OverlayPanelProps, 'edge' | 'canDrag'>

/** The panel of a dialog, with what lies behind it. */
export function DialogContent({ className, children, ...rest }: DialogContentProps) {
  // The X comes after the children so that a control among them is the first one Radix finds for
  // the focus. The panel's classes follow `--qu-keyboard`, which `OverlayPanel` sets: with a
  // keyboard of 300px the centre moves up by 150px and the greatest height shrinks by 300px.
  return (
    <DialogPortal>
      <DialogOverlay />
      <OverlayPanel
        data-slot="dialog-content"
        {...rest}
        className={mergeClassNames(dialogPanelClass, className)}
      >
        {children}
        <OverlayClose className="right-2 top-2" />
      </OverlayPanel>
    </DialogPortal>
  )
}

/**
 * The side padding keeps centred text clear of the X in the corner. Under `small:` the text moves
 * to the start and the left padding goes, while the right one stays for the X.
 */
export function DialogHeader({ className, ...rest }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="dialog-header"
      {...rest}
      className={mergeClassNames(
        'flex flex-col gap-1 px-9 text-center small:pl-0 small:text-start',
        className,
      )}
    />
  )
}

export function DialogTitle({ className, ...rest }: ComponentProps<typeof Primitive.Title>) {
  return (
    <Primitive.Title
      data-slot="dialog-title"
      {...rest}
      className={mergeClassNames('text-lead font-bold text-heading', className)}
    />
  )
}

export function DialogDescription({
  className,
  ...rest
}: ComponentProps<typeof Primitive.Description>) {
  return (
    <Primitive.Description
      data-slot="dialog-description"
      {...rest}
      className={mergeClassNames('text-small text-text-muted', className)}
    />
  )
}

/**
 * Reversed when stacked: children written as Cancel, Save show Save on top, and in a row Save
 * comes last.
 */
export function DialogFooter({ className, ...rest }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="dialog-footer"
      {...rest}
      className={mergeClassNames(
        'flex flex-col-reverse gap-2 small:flex-row small:justify-end',
        className,
      )}
    />
  )
}
