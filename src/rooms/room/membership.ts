import type { TFunction } from 'i18next'
import { discardUnsent } from '#chat/composer/unsent-messages.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { isRefusal } from '../api/requests.ts'
import { roomsApi } from '../api/rooms-api.ts'
import { roomFailure } from '../rules/labels.ts'

/** The subject of `useRoomWrite` that joining and leaving share. */
export const membershipOf = (roomId: string) => `room ${roomId} membership`

/** The room's preview; null where the service shows none, as to somebody who has left a closed room. */
const previewOf = (roomId: string) =>
  roomsApi.preview(roomId).catch((failure) => {
    if (isRefusal(failure)) return null
    throw failure
  })

/** Whether joining has worked. A member renews by it, which has worked once no grace is left to end. */
export async function hasJoined(roomId: string, wasMember: boolean): Promise<boolean> {
  const room = await previewOf(roomId)
  return room?.isMember === true && !(wasMember && room.subscription?.graceUntil)
}

export function leaving(roomId: string, t: TFunction<'rooms'>) {
  const isSamePerson = samePersonCheck()
  /** No screen would show any more what was begun there. */
  const forgetWords = () => isSamePerson() && discardUnsent(roomId)
  return {
    carries: 'leave',
    done: t('room.leftToast'),
    failed: roomFailure(t, t('room.leaveFailed')),
    async send() {
      const answer = await roomsApi.leave(roomId)
      forgetWords()
      return answer
    },
    async find() {
      const isOut = !(await previewOf(roomId))?.isMember
      if (isOut) forgetWords()
      return isOut
    },
  }
}
