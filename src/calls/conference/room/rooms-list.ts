import { useQuery } from '@tanstack/react-query'
import { queryKeys } from '#core/cache/query-keys.ts'
import { currentAccessToken } from '#core/session/page-session.ts'
import { ConversationService } from '#realtime/sockets/page-sockets.ts'
import { findRoom } from './find-room.ts'

const FRESH_MS = 30_000

/** Its data are null when the list has no such room. */
export function useListedRoom(roomId: string) {
  return useQuery({
    queryKey: queryKeys.rooms.list({ status: 'all', roomId }),
    queryFn: () =>
      findRoom(roomId, (cursor) =>
        ConversationService.listRooms(currentAccessToken() ?? '', cursor, 'all'),
      ),
    // Its failures carry no status, so a refusal would be asked again as often as a lost answer.
    retry: 1,
    staleTime: ({ state }) => (state.data ? FRESH_MS : 0),
  })
}
