import { Dialog } from 'radix-ui'
import { AppButton, type AppButtonProps } from '../controls/AppButton.tsx'

export function AlertDialogAction(props: AppButtonProps) {
  return (
    <Dialog.Close asChild>
      <AppButton variant="brand" {...props} />
    </Dialog.Close>
  )
}
