import { useQuery } from '@tanstack/react-query'
import { queryClient } from '#core/cache/query-client.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { isFinalStatus, statusOf } from '#core/http/failure.ts'
import { currentAccessToken } from '#core/session/page-session.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { checkedWrite } from '#lib/checked-write.ts'
import { chatTexts } from '#realtime/operations/chat-texts.ts'
import { ConversationService } from '#realtime/sockets/page-sockets.ts'
import { toast } from '#ui/toast.ts'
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
    // Its failures carry no status, so a refusal would be asked again as often as a lost answer.
    retry: 1,
    staleTime: ({ state }) => (state.data ? FRESH_MS : 0),
  })
}

/**
 * Says and answers whether the room is gone. By request and not over the room's socket, which answers
 * nothing: every host is offered this, and only the owner may.
 */
export async function deactivateRoom(roomId: string): Promise<boolean> {
  const isSamePerson = samePersonCheck()
  const { kind } = await checkedWrite(
    { isInDoubt: false, isSamePerson },
    () => ConversationService.deactivateConversation(roomId),
    async () => ((await readRoom(roomId)) ? null : { ok: true }),
    (failure) => !isFinalStatus(statusOf(failure)),
  )
  if (!isSamePerson()) return false
  if (kind !== 'saved') {
    toast.error(chatTexts()('roomSettings.toasts.deactivateFailed'))
    return false
  }
  toast.success(chatTexts()('roomSettings.toasts.deactivated'))
  void forgetRooms()
  return true
}
