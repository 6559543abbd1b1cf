import { useTranslation } from 'react-i18next'
import { queryClient } from '#core/cache/query-client.ts'
import { isSameContent } from '#core/page/same-content.ts'
import { roomManageKey } from '../api/keys.ts'
import { type RoomWrite, useRoomWrite } from '../use-room-write.ts'
import { staffFailureText } from './labels.ts'
import './texts.ts'

export type StaffWrite<Known = void> = Omit<RoomWrite<Known>, 'failed' | 'refresh'>

/** The staff's writes of one record of a room. */
export function useStaffWrite<Words = unknown>(
  roomId: string,
  record: string,
  options?: Parameters<typeof useRoomWrite<Words>>[1],
) {
  const { t } = useTranslation('rooms')
  const { write, ...progress } = useRoomWrite<Words>(`room ${roomId} ${record}`, options)
  return {
    ...progress,
    /** What is said of just this write: another one of the same record may have failed. */
    problemOf: (carries: unknown) =>
      isSameContent<unknown>(progress.carries, carries) ? progress.problem : null,
    write: <Known = void>(one: StaffWrite<Known>) =>
      write<Known>({
        ...one,
        failed: (failure) => staffFailureText(failure, t),
        refresh: () => queryClient.invalidateQueries({ queryKey: roomManageKey(roomId) }),
      }),
  }
}
