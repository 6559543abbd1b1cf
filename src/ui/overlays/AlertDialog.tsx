import { Dialog as Primitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'
import { AppButton, type AppButtonProps } from '../controls/AppButton.tsx'
import { dialogPanelClass } from './Dialog.tsx'
import { OverlayPanel, type OverlayPanelProps } from './OverlayPanel.tsx'
import { OverlayRoot, type OverlayRootProps } from './OverlayRoot.tsx'
import { OverlayScrim } from './OverlayScrim.tsx'

export function AlertDialog(props: OverlayRootProps) {
  return <OverlayRoot {...props} />
}

export function AlertDialogTrigger(props: ComponentProps<typeof Primitive.Trigger>) {
  return <Primitive.Trigger data-slot="alert-dialog-trigger" {...props} />
}

type AlertDialogContentProps = Omit<OverlayPanelProps, 'edge' | 'canDrag' | 'onInteractOutside'>

/** The panel of a question, which a press beside it does not close. */
export function AlertDialogContent({ className, ...rest }: AlertDialogContentProps) {
  return (
    <Primitive.Portal>
      <OverlayScrim data-slot="alert-dialog-overlay" />
      <OverlayPanel
        data-slot="alert-dialog-content"
        role="alertdialog"
        {...rest}
        onInteractOutside={(event) => event.preventDefault()}
        className={mergeClassNames(dialogPanelClass, className)}
      />
    </Primitive.Portal>
  )
}

export function AlertDialogHeader({ className, ...rest }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="alert-dialog-header"
      {...rest}
      className={mergeClassNames('flex flex-col gap-2 text-center small:text-start', className)}
    />
  )
}

export function AlertDialogTitle({ className, ...rest }: ComponentProps<typeof Primitive.Title>) {
  return (
    <Primitive.Title
      data-slot="alert-dialog-title"
      {...rest}
      className={mergeClassNames('text-lead font-bold text-heading', className)}
    />
  )
}

export function AlertDialogDescription({
  className,
  ...rest
}: ComponentProps<typeof Primitive.Description>) {
  return (
    <Primitive.Description
      data-slot="alert-dialog-description"
      {...rest}
      className={mergeClassNames('text-small text-text-muted', className)}
    />
  )
}

export function AlertDialogFooter({ className, ...rest }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="alert-dialog-footer"
      {...rest}
      className={mergeClassNames(
        'flex flex-col-reverse gap-2 small:flex-row small:justify-end',
        className,
      )}
    />
  )
}

export function AlertDialogAction(props: AppButtonProps) {
  return (
    <Primitive.Close asChild>
      <AppButton variant="brand" {...props} />
    </Primitive.Close>
  )
}

/** The way out, which has the focus first. */
export function AlertDialogCancel(props: AppButtonProps) {
  return (
    <Primitive.Close asChild>
      <AppButton data-initial-focus="" {...props} />
    </Primitive.Close>
  )
}
