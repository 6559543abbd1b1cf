import { Mic, Video } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { addTexts } from '#core/language/language.ts'
import type { CallKind } from '#core/live/call-slot.ts'
import en from '#i18n/common/call-permission.en.ts'
import fa from '#i18n/common/call-permission.fa.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#ui/overlays/Dialog.tsx'
import { Notice } from '#ui/status/Notice.tsx'

addTexts('common', { en, fa })

interface MediaPermissionDialogProps {
  open: boolean
  kind: CallKind
  onContinue(): void
  onCancel(): void
}

/** Announces the browser's question at the first call that a device answers: a refusal is hard to undo. */
export function MediaPermissionDialog(props: MediaPermissionDialogProps) {
  const { open, kind, onContinue, onCancel } = props
  const { t } = useTranslation()
  const isVideo = kind === 'video'
  const icons = (
    <span className="flex gap-1">
      <Mic size={20} />
      {isVideo && <Video size={20} />}
    </span>
  )
  return (
    <Dialog open={open} onOpenChange={onCancel}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{t('callPermission.title')}</DialogTitle>
          <DialogDescription>
            {t(isVideo ? 'callPermission.bodyVideo' : 'callPermission.bodyAudio')}
          </DialogDescription>
        </DialogHeader>
        <Notice tone="sage" icon={icons}>
          {t('callPermission.privacy')}
        </Notice>
        <DialogFooter>
          <AppButton onClick={onCancel}>{t('actions.notNow')}</AppButton>
          <AppButton variant="primary" onClick={onContinue}>
            {t('actions.continue')}
          </AppButton>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
