/*
 * Confirms the lifting of a pause or a ban with one shared sheet. The exported components only
 * choose the sanction; `SANCTIONS` supplies its texts and requests, and `ConfirmDeed` asks and
 * writes.
 */
import { useTranslation } from 'react-i18next'
import { roomManageApi } from '../api.ts'
import { ConfirmDeed } from './ConfirmDeed.tsx'

/**
 * `lift` and `list` belong together: the list must be the one that the member leaves when the lift
 * succeeds, or the check in `LiftSheet` would look in the wrong place.
 */
const SANCTIONS = {
  pause: {
    title: 'manage.restricted.liftTitle',
    body: 'manage.restricted.liftBody',
    cta: 'manage.act.lift',
    toast: 'manage.restricted.liftToast',
    lift: roomManageApi.liftRestriction,
    list: roomManageApi.restricted,
  },
  ban: {
    title: 'manage.banned.unbanTitle',
    body: 'manage.banned.unbanBody',
    cta: 'manage.banned.unban',
    toast: 'manage.banned.unbanToast',
    lift: roomManageApi.unban,
    list: roomManageApi.banned,
  },
} as const

interface LiftSheetProps {
  roomId: string
  target: { userId: string; name: string }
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
  target: { userId, name },
  onClose,
  sanction,
}: LiftSheetProps & { sanction: keyof typeof SANCTIONS }) {
  const { t } = useTranslation('rooms')
  const { title, body, cta, toast, lift, list } = SANCTIONS[sanction]
  return (
    <ConfirmDeed
      roomId={roomId}
      record={`${sanction} ${userId}`}
      about={name}
      deed={{
        carries: 'lift',
        done: t(toast),
        // `send` makes the change, and `find` tells whether it holds by reading the list anew. It
        // is true once no entry has this `userId`, so an empty list counts as lifted.
        send: () => lift(roomId, userId),
        find: async () => (await list(roomId)).every((one) => one.userId !== userId),
      }}
      texts={{ title: t(title), body: t(body), cta: t(cta) }}
      tone="brand"
      onClose={onClose}
    />
  )
}
