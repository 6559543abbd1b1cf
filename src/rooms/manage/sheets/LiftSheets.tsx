import { useTranslation } from 'react-i18next'
import { ConfirmSheet } from '#ui/overlays/ConfirmSheet.tsx'
import { roomManageApi } from '../api.ts'
import { seenInHistory } from '../deeds.ts'
import { useStaffWrite } from '../use-staff-write.ts'

const SANCTIONS = {
  pause: {
    title: 'manage.restricted.liftTitle',
    body: 'manage.restricted.liftBody',
    cta: 'manage.act.lift',
    toast: 'manage.restricted.liftToast',
    action: 'room.member.restrict.lift',
    lift: roomManageApi.liftRestriction,
  },
  ban: {
    title: 'manage.banned.unbanTitle',
    body: 'manage.banned.unbanBody',
    cta: 'manage.banned.unban',
    toast: 'manage.banned.unbanToast',
    action: 'room.member.unban',
    lift: roomManageApi.unban,
  },
} as const

interface LiftSheetProps {
  roomId: string
  userId: string
  onClose: () => void
}

export function LiftRestrictionSheet(props: LiftSheetProps) {
  return <LiftSheet {...props} sanction="pause" />
}

export function LiftBanSheet(props: LiftSheetProps) {
  return <LiftSheet {...props} sanction="ban" />
}

/** Asks before a pause or a ban is lifted. It is open for as long as it is drawn. */
function LiftSheet({
  roomId,
  userId,
  onClose,
  sanction,
}: LiftSheetProps & { sanction: keyof typeof SANCTIONS }) {
  const { t } = useTranslation('rooms')
  const { isRunning, isUnsure, problemOf, write } = useStaffWrite(roomId, `member ${userId}`, {
    hasPlace: true,
    onDone: onClose,
  })
  const { title, body, cta, toast, action, lift } = SANCTIONS[sanction]
  const deed = { action, targetUid: userId }
  return (
    <ConfirmSheet
      open
      onOpenChange={onClose}
      tone="brand"
      title={t(title)}
      description={t(body)}
      confirmLabel={t(cta)}
      cancelLabel={t('manage.cancel')}
      busy={isRunning}
      error={problemOf(deed)}
      isUnsure={isUnsure}
      onConfirm={() =>
        void write({
          ...seenInHistory(roomId, deed),
          done: t(toast),
          send: () => lift(roomId, userId),
        })
      }
    />
  )
}
