import { useTranslation } from 'react-i18next'
import { queryClient } from '#core/cache/query-client.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { checkedWrite } from '#lib/checked-write.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { toast } from '#ui/toast.ts'
import { useIsShown } from '#ui/use-is-shown.ts'
import { useOneAtATime } from '#ui/use-one-at-a-time.ts'
import { ROOMS_QUERY_KEYS } from '../api/keys.ts'
import type { RoomPreview } from '../api/records.ts'
import { gotNoAnswer } from '../api/requests.ts'
import { roomsApi } from '../api/rooms-api.ts'
import { openPaymentUrl, PaymentRequired } from '../payment/hand-off.ts'
import { usePaymentReturn } from '../payment/payment-return.ts'
import { roomFailureText } from '../rules/labels.ts'
import { markWelcomed } from '../rules/marks.ts'

/** Does `work` unless something else runs; `doneText` is the toast for its success. */
export type GuardedAction = (
  failureText: string,
  work: () => Promise<unknown>,
  doneText?: string,
) => void

interface Joining {
  renew?: boolean
  /** The service has let the person in, or sends them to the bank. */
  onAccepted?: () => void
}

/** Ends when the page's buttons are current: the members of a large room may take much longer. */
function readRoomsAgain(roomId: string): Promise<unknown> {
  void queryClient.invalidateQueries({ queryKey: ROOMS_QUERY_KEYS.all })
  return Promise.all(
    [ROOMS_QUERY_KEYS.preview(roomId), ROOMS_QUERY_KEYS.events(roomId)].map((queryKey) =>
      queryClient.refetchQueries({ queryKey, type: 'active' }, { cancelRefetch: false }),
    ),
  )
}

/** What somebody does about a room, one thing at a time. `isRead`: its first read is over. */
export function useRoomActions(roomId: string, room: RoomPreview | undefined, isRead: boolean) {
  const { t } = useTranslation('rooms')
  const working = useOneAtATime()
  const isShown = useIsShown()

  const sayJoined = (renewed: boolean) =>
    toast.success(
      renewed
        ? t('paid.renewedToast')
        : t('welcome.joinedToast', { room: isolated(room?.title ?? '') }),
    )
  const sayWhy = (text: string, error: unknown) =>
    toast.error(text, { description: roomFailureText(error, t) })

  const isMemberNow = async () => (await roomsApi.preview(roomId)).isMember
  const askToJoin = (isSamePerson: () => boolean) =>
    checkedWrite(
      { isInDoubt: false, isSamePerson },
      () => roomsApi.join(roomId),
      async () => ((await isMemberNow()) ? { alreadyMember: false } : null),
      // Who renews is a member either way: that proves nothing.
      (error) => gotNoAnswer(error) && room?.isMember === false,
    )

  const payment = usePaymentReturn({
    ready: isRead,
    async complete() {
      const isSamePerson = samePersonCheck()
      const outcome = await askToJoin(isSamePerson)
      if (!isSamePerson()) return
      const reading = readRoomsAgain(roomId)
      if (outcome.kind !== 'saved') throw outcome.failure
      markWelcomed(roomId)
      sayJoined(outcome.result.alreadyMember)
      await reading
    },
  })

  /** Busy until the page shows what came of it, or the next press would act on what was before. */
  function alone(work: (isSamePerson: () => boolean) => Promise<unknown>): void {
    if (!payment.completing) void working.alone(() => work(samePersonCheck()))
  }

  const guarded: GuardedAction = (failureText, work, doneText) =>
    alone(async (isSamePerson) => {
      try {
        await work()
      } catch (error) {
        if (isSamePerson()) sayWhy(failureText, error)
        if (gotNoAnswer(error)) void readRoomsAgain(roomId)
        return
      }
      if (doneText && isSamePerson()) toast.success(doneText)
      await readRoomsAgain(roomId)
    })

  const join = ({ renew = false, onAccepted }: Joining = {}) =>
    alone(async (isSamePerson) => {
      const outcome = await askToJoin(isSamePerson)
      if (!isSamePerson()) return
      if (outcome.kind === 'saved') {
        onAccepted?.()
        sayJoined(renew)
        await readRoomsAgain(roomId)
        return
      }
      const order = PaymentRequired(outcome.failure)
      if (!order) {
        sayWhy(t(renew ? 'paid.renewFailed' : 'preview.joinFailed'), outcome.failure)
        return
      }
      onAccepted?.()
      if (isShown.current) openPaymentUrl(order.paymentUrl)
    })

  async function askToLeave(): Promise<void> {
    const outcome = await checkedWrite<unknown>(
      { isInDoubt: false, isSamePerson: samePersonCheck() },
      () => roomsApi.leave(roomId),
      async () => !(await isMemberNow()) || null,
      gotNoAnswer,
    )
    if (outcome.kind !== 'saved') throw outcome.failure
  }
  const leave = () => guarded(t('room.leaveFailed'), askToLeave, t('room.leftToast'))

  return { busy: working.busy || payment.completing, guarded, join, leave, payment }
}

export type RoomActions = ReturnType<typeof useRoomActions>
