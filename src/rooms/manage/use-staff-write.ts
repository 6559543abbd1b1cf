import { useTranslation } from 'react-i18next'
import { queryClient } from '#core/cache/query-client.ts'
import { isSameContent } from '#core/page/same-content.ts'
import { roomManageKey } from '../api/keys.ts'
import { type RoomWrite, useRoomWrite } from '../use-room-write.ts'
import { staffFailureText } from './labels.ts'
import './texts.ts'

/** The staff's writes of one record of a room. It is busy until the console shows what came of it. */
export function useStaffWrite(
  roomId: string,
  record: string,
  options?: Parameters<typeof useRoomWrite>[1],
) {
  const { t } = useTranslation('rooms')
  const { write, ...progress } = useRoomWrite(`room ${roomId} ${record}`, options)
  return {
    ...progress,
    /** What went wrong with just this write: another one of the same record may have failed. */
    problemOf: (carries: unknown) =>
      isSameContent(progress.carries, carries) ? progress.problem : null,
    write: <Known = void>(one: Omit<RoomWrite<Known>, 'failed' | 'refresh'>) =>
      write<Known>({
        ...one,
        failed: (failure) => staffFailureText(failure, t),
        refresh: () => queryClient.invalidateQueries({ queryKey: roomManageKey(roomId) }),
      }),
  }
}
