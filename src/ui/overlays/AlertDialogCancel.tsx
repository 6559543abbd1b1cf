import { Dialog } from 'radix-ui'
import { AppButton, type AppButtonProps } from '../controls/AppButton.tsx'

/** The way out, which has the focus first. */
export function AlertDialogCancel(props: AppButtonProps) {
  return (
    <Dialog.Close asChild>
      <AppButton data-initial-focus="" {...props} />
    </Dialog.Close>
  )
}
