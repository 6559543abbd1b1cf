import type { TFunction } from 'i18next'
import { isRefusal } from '../api/requests.ts'
import { roomsApi } from '../api/rooms-api.ts'
import { roomFailure } from '../rules/labels.ts'

/** The subject of joining and leaving. */
export const membershipOf = (roomId: string) => `room ${roomId} membership`

/** Null for a room that the service does not show: who has left a closed one may no longer see it. */
const previewOf = (roomId: string) =>
  roomsApi.preview(roomId).catch((failure) => {
    if (isRefusal(failure)) return null
    throw failure
  })

/** Who was a member before has renewed once no grace is left to end. */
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
