import { useQuery } from '@tanstack/react-query'
import { useEffect, useRef } from 'react'
import { queryClient } from '#core/cache/query-client.ts'
import { fieldsOf } from '#lib/readers.ts'
import { notificationsSocket } from '#realtime/sockets/page-sockets.ts'
import { ROOMS_QUERY_KEYS } from '../api/keys.ts'
import { isRefusal } from '../api/requests.ts'
import { roomsApi } from '../api/rooms-api.ts'
import { appeals } from './moderation/appeals.ts'

const POLL_MS = 20_000
const PINS_POLL_MS = 30_000
const MEMBERS_FRESH_MS = 60_000

const readPreviewAgain = (roomId: string) =>
  void queryClient.invalidateQueries({ queryKey: ROOMS_QUERY_KEYS.preview(roomId) })

/** All that the page reads of a room, kept current. */
export function useRoom(roomId: string) {
  const preview = useQuery({
    queryKey: ROOMS_QUERY_KEYS.preview(roomId),
    queryFn: () => roomsApi.preview(roomId),
    // Its event may have begun on another page, where nothing tells of that.
    staleTime: 0,
    retry: (failures, error) => failures < 1 && !isRefusal(error),
  })
  // Only the service's own no takes away what is shown; a lost connection does not.
  const room = isRefusal(preview.error) ? undefined : preview.data

  // Read for strangers too: a service may count whom it has banned as no member.
  const { data: me, refetch: readMeAgain } = useQuery({
    queryKey: ROOMS_QUERY_KEYS.me(roomId),
    queryFn: () => roomsApi.me(roomId),
    refetchInterval: ({ state }) => (room?.isMember || state.data?.banned ? POLL_MS : false),
  })
  const isBanned = me?.banned === true
  const enabled = room?.isMember === true && !isBanned

  const events = useQuery({
    queryKey: ROOMS_QUERY_KEYS.events(roomId),
    queryFn: () => roomsApi.events(roomId),
    refetchInterval: POLL_MS,
    enabled,
  })
  const { data: pins, error: pinsError } = useQuery({
    queryKey: ROOMS_QUERY_KEYS.pins(roomId),
    queryFn: () => roomsApi.pins(roomId),
    refetchInterval: PINS_POLL_MS,
    enabled,
  })
  const { data: members } = useQuery({
    queryKey: ROOMS_QUERY_KEYS.members(roomId),
    queryFn: () => roomsApi.members(roomId),
    staleTime: MEMBERS_FRESH_MS,
    enabled,
  })
  useRoomSubscription(roomId, enabled)

  // The preview has no poll of its own, and nobody is told that staff have removed them.
  // Events may be open to strangers; pins are messages, which only members read.
  const refusal = [pinsError, events.error].find(isRefusal)
  useEffect(() => {
    if (refusal) readPreviewAgain(roomId)
  }, [refusal, roomId])

  const wasBanned = useRef(isBanned)
  useEffect(() => {
    if (wasBanned.current && !isBanned) readPreviewAgain(roomId)
    wasBanned.current = isBanned
  }, [isBanned, roomId])

  // Nothing shows any more what was written against a ban that has ended.
  const isFree = me?.banned === false
  useEffect(() => (isFree ? appeals.discard(roomId) : undefined), [isFree, roomId])

  return { preview, room, me, readMeAgain, events, pins, members: members?.members }
}

export type RoomReads = ReturnType<typeof useRoom>

function useRoomSubscription(roomId: string, enabled: boolean): void {
  useEffect(() => {
    if (!enabled) return
    const subscribe = () => void notificationsSocket.emitWithAck('room:subscribe', { roomId })
    subscribe()
    const stops = [
      notificationsSocket.onEvent('connect', subscribe),
      notificationsSocket.onEvent('room-event:status', (notice) => {
        if (fieldsOf(notice).roomId !== roomId) return
        readPreviewAgain(roomId)
        void queryClient.invalidateQueries({ queryKey: ROOMS_QUERY_KEYS.events(roomId) })
      }),
    ]
    return () => {
      for (const stop of stops) stop()
      void notificationsSocket.emitWithAck('room:unsubscribe', { roomId })
    }
  }, [roomId, enabled])
}
