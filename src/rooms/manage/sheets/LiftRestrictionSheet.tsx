/*
 * Asks for confirmation before ending a member's restriction, then hands the request, the success
 * text and the closing of the sheet to `useStaffWrite` in one call.
 */
import { useTranslation } from 'react-i18next'
import { ConfirmSheet } from '#ui/overlays/ConfirmSheet.tsx'
import { roomManageApi } from '../api.ts'
import { useStaffWrite } from '../use-staff-write.ts'

interface LiftRestrictionSheetProps {
  roomId: string
  userId: string
  /**
   * Serves both ways out: the sheet calls it when it is dismissed, and the write gets it as
   * `onDone`.
   */
  onClose: () => void
}

/** Ends a member's pause before its time. It is open for as long as it is drawn. */
export function LiftRestrictionSheet({ roomId, userId, onClose }: LiftRestrictionSheetProps) {
  const { t } = useTranslation('rooms')
  // `busy` goes to the sheet, so that it can show that the request is under way.
  const { busy, write } = useStaffWrite(roomId)
  return (
    <ConfirmSheet
      open
      onOpenChange={onClose}
      tone="brand"
      title={t('manage.restricted.liftTitle')}
      description={t('manage.restricted.liftBody')}
      confirmLabel={t('manage.act.lift')}
      cancelLabel={t('manage.cancel')}
      busy={busy}
      onConfirm={() =>
        write(() => roomManageApi.liftRestriction(roomId, userId), {
          says: t('manage.restricted.liftToast'),
          onDone: onClose,
        })
      }
    />
  )
}
