import { useTranslation } from 'react-i18next'
import { roomManageApi } from '../api.ts'
import { ConfirmDeed } from './ConfirmDeed.tsx'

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

function LiftSheet({
  roomId,
  userId,
  onClose,
  sanction,
}: LiftSheetProps & { sanction: keyof typeof SANCTIONS }) {
  const { t } = useTranslation('rooms')
  const { title, body, cta, toast, action, lift } = SANCTIONS[sanction]
  return (
    <ConfirmDeed
      roomId={roomId}
      record={`member ${userId}`}
      deed={{ action, targetUid: userId }}
      send={() => lift(roomId, userId)}
      texts={{ title: t(title), body: t(body), cta: t(cta), toast: t(toast) }}
      tone="brand"
      onClose={onClose}
    />
  )
}
