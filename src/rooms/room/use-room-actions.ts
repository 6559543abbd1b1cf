import { useTranslation } from 'react-i18next'
import { queryClient } from '#core/cache/query-client.ts'
import { answeredStatusOf, wasRefused } from '#core/http/failure.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { ROOMS_QUERY_KEYS } from '../api/keys.ts'
import type { RoomPreview } from '../api/records.ts'
import { roomsApi } from '../api/rooms-api.ts'
import { priceChangeIn } from '../payment/hand-off.ts'
import { usePaymentReturn } from '../payment/payment-return.ts'
import { PAID, usePaidWrite } from '../payment/use-paid-write.ts'
import { roomFailure } from '../rules/labels.ts'
import { markCommunityRulesSeen, markWelcomed } from '../rules/marks.ts'
import { type RoomWrite, useRoomWrite } from '../use-room-write.ts'
import { hasJoined, leaving, membershipOf } from './membership.ts'

/** Sends a member's choice, unless something else about the room is under way. */
export type RoomChange = (
  choice: Pick<RoomWrite, 'carries' | 'isRecord' | 'send' | 'find'>,
  failedText: string,
  doneText?: string,
) => void

interface Joining {
  renew?: boolean
  /** They have just agreed to the principles and the rules. */
  agreed?: boolean
}

/** There is no answer where only a look has told of it. */
type JoinAnswer = Awaited<ReturnType<typeof roomsApi.join>> | true

const AGREED = 'agree and join'

/** Resolves once the page's buttons are current: the members of a large room may take much longer. */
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
  const { t, i18n } = useTranslation('rooms')
  const refresh = () => readRoomsAgain(roomId)
  const membership = usePaidWrite(membershipOf(roomId), (carries) => {
    if (carries !== 'leave') markWelcomed(roomId)
    if (carries === AGREED) markCommunityRulesSeen()
    if (carries === PAID) payment.settle()
  })
  const choices = useRoomWrite(`room ${roomId} choices`)

  const joining = (isRenewal: (answer: JoinAnswer) => boolean) => ({
    done: (answer: JoinAnswer) =>
      isRenewal(answer)
        ? t('paid.renewedToast')
        : t('welcome.joinedToast', { room: isolated(room?.title ?? '') }),
    send: () => roomsApi.join(roomId),
    find: () => hasJoined(roomId, room?.isMember === true),
    // Any other refusal is taken at its word: a banned person may still count as a member.
    mayBeEcho: (failure: unknown) => answeredStatusOf(failure) === 409,
    refresh,
  })

  const joinFailed = (failure: unknown) =>
    // Without a refusal, nobody has said that this person may not join.
    wasRefused(failure) ? roomFailure(t, t('preview.joinFailed'))(failure) : t('errors.generic')

  const payment = usePaymentReturn({
    isRead,
    hasPrice: room && room.priceToman !== null,
    complete: () =>
      membership.complete(
        // A join that the browser has repeated finds somebody who is a member already.
        joining((answer) => room?.isMember ?? (answer !== true && answer.alreadyMember)),
      ),
  })
  const busy = membership.isBusy || choices.isStill || payment.completing

  const change: RoomChange = (choice, failedText, done) => {
    if (!busy) void choices.write({ ...choice, done, failed: roomFailure(t, failedText), refresh })
  }

  return {
    busy,
    payment,
    join({ renew = false, agreed = false }: Joining = {}): void {
      if (busy) return
      const failed = renew ? roomFailure(t, t('paid.renewFailed')) : joinFailed
      void membership.ask({
        ...joining(() => renew),
        // Members go on paying what they have agreed to, whatever the room costs others.
        priceToman: renew ? (room?.subscription?.priceToman ?? undefined) : (room?.priceToman ?? 0),
        carries: agreed ? AGREED : 'join',
        failed: (failure) => priceChangeIn(failure, t, i18n.language) ?? failed(failure),
      })
    },
    toldPrice: membership.toldPrice,
    callOffJoining: membership.callOff,
    leave(): void {
      if (!busy) void membership.write({ ...leaving(roomId, t), refresh })
    },
    change,
  }
}

export type RoomActions = ReturnType<typeof useRoomActions>
