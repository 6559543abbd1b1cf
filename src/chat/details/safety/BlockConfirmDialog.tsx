/*
 * Asks whether a person should really be blocked. Its parent holds the open state and does the
 * blocking; the dialog reports a change of the one through `onOpenChange` and a press on the
 * danger button through `onConfirm`.
 */
import { Ban } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '#ui/overlays/AlertDialog.tsx'
import '../texts.ts'

interface BlockConfirmDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  /**
   * Goes into both the title and the body text, so it is plain who would be blocked.
   */
  name: string
  /**
   * Gives nothing back, so the dialog neither waits for the block nor learns how it ended.
   * Progress and failure have to be shown outside it.
   */
  onConfirm: () => void
}

export function BlockConfirmDialog({
  open,
  onOpenChange,
  name,
  onConfirm,
}: BlockConfirmDialogProps) {
  const { t } = useTranslation('details')
  return (
    <AlertDialog open={open} onOpenChange={onOpenChange}>
      <AlertDialogContent>
        <AlertDialogHeader>
          <span
            aria-hidden="true"
            className="mx-auto grid size-12 place-items-center rounded-card bg-error-tint text-error-text small:mx-0"
          >
            <Ban size={24} />
          </span>
          <AlertDialogTitle>{t('blockTitle', { name })}</AlertDialogTitle>
          <AlertDialogDescription>{t('blockBody', { name })}</AlertDialogDescription>
        </AlertDialogHeader>
        <AlertDialogFooter>
          <AlertDialogCancel>{t('cancel')}</AlertDialogCancel>
          <AlertDialogAction variant="danger" onClick={onConfirm}>
            {t('blockBtn')}
          </AlertDialogAction>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  )
}
