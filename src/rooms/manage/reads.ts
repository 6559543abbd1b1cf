import { useInfiniteQuery, useQuery } from '@tanstack/react-query'
import { displayNameFor } from '#core/people/display-name.ts'
import { roomManageKey } from '../api/keys.ts'
import type { RoomMember } from '../api/records.ts'
import { roomManageApi } from './api.ts'

/** Several people work in one console: whatever is opened is read anew. */
const ALWAYS_STALE = { staleTime: 0 }

export function useStaffRead<Data>(
  roomId: string,
  key: readonly string[],
  read: (roomId: string) => Promise<Data>,
  enabled = true,
) {
  return useQuery({
    queryKey: [...roomManageKey(roomId), ...key],
    queryFn: () => read(roomId),
    enabled,
    ...ALWAYS_STALE,
  })
}

export function useOverview(roomId: string) {
  return useQuery({
    queryKey: [...roomManageKey(roomId), 'overview'],
    queryFn: () => roomManageApi.overview(roomId),
    retry: false,
    // A role that somebody had at their last visit opens nothing now.
    gcTime: 0,
    ...ALWAYS_STALE,
  })
}

export function useMemberPages(roomId: string, search: string) {
  return useInfiniteQuery({
    queryKey: [...roomManageKey(roomId), 'members', search],
    queryFn: ({ pageParam, signal }) =>
      roomManageApi.members(roomId, { search, cursor: pageParam }, signal),
    initialPageParam: undefined as string | undefined,
    getNextPageParam: (page) => page.nextCursor,
    // Somebody who joins between two pages moves another one onto both.
    select: ({ pages }) => [
      ...new Map(pages.flatMap((page) => page.members).map((it) => [it.userId, it])).values(),
    ],
    ...ALWAYS_STALE,
  })
}

export const nameOf = ({ displayName, userId }: Omit<RoomMember, 'role'>) =>
  displayNameFor({ name: displayName, userId })
