import { useQuery } from '@tanstack/react-query'
import { queryClient } from '#core/cache/query-client.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { currentAccessToken } from '#core/session/page-session.ts'
import { chatTexts } from '#realtime/operations/chat-texts.ts'
import { ConversationService } from '#realtime/sockets/page-sockets.ts'
import { toast } from '#ui/toast.ts'
import { useWrite } from '#ui/use-write.ts'
import { findRoom } from './find-room.ts'

const FRESH_MS = 30_000

const readRoom = (roomId: string) =>
  findRoom(roomId, (cursor) =>
    ConversationService.listRooms(currentAccessToken() ?? '', cursor, 'all'),
  )

export const forgetRooms = () =>
  queryClient.invalidateQueries({ queryKey: queryKeys.rooms.lists() })

/** Its data are null when the list has no such room. */
export function useListedRoom(roomId: string) {
  return useQuery({
    queryKey: queryKeys.rooms.list({ status: 'all', roomId }),
    queryFn: () => readRoom(roomId),
    // The list's failures carry no status, so a refusal would be asked again as often as a lost answer.
    retry: 1,
    staleTime: ({ state }) => (state.data ? FRESH_MS : 0),
  })
}

/**
 * Ends a room by request and not over its socket, which answers nothing: every host is offered
 * this, and only the owner may. `onDone`: the room is gone, and whoever ended it is still there.
 */
export function useDeactivation(roomId: string, onDone?: () => void) {
  const { isStill, write } = useWrite(`conference ${roomId} end`, {
    hasNoPlace: true,
    failed: () => chatTexts()('roomSettings.toasts.deactivateFailed'),
    onSaved({ isWanted }) {
      toast.success(chatTexts()('roomSettings.toasts.deactivated'))
      if (isWanted) onDone?.()
    },
  })
  const deactivate = () =>
    write({
      carries: 'deactivate',
      second: 'nothing',
      send: () => ConversationService.deactivateConversation(roomId),
      find: async () => ((await readRoom(roomId)) ? null : { ok: true }),
      // A browser that repeats it by itself asks for a room that is gone.
      mayBeEcho: () => true,
      refresh: forgetRooms,
    })
  return { isDeactivating: isStill, deactivate }
}
