import type { TFunction } from 'i18next'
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

export const leaving = (roomId: string, t: TFunction<'rooms'>) => ({
  carries: 'leave',
  done: t('room.leftToast'),
  failed: roomFailure(t, t('room.leaveFailed')),
  send: () => roomsApi.leave(roomId),
  find: async () => !(await previewOf(roomId))?.isMember,
})
