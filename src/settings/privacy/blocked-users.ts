/*
 * Holds the blocked users in one shared query, with the edit and the naming that go with it.
 */
import { useQuery } from '@tanstack/react-query'
import { changeHeld } from '#core/cache/held-reads.ts'
import { queryClient } from '#core/cache/query-client.ts'
import { displayNameFor } from '#core/people/display-name.ts'
import {
  type BlockedUser,
  conversationSettingsApi,
} from '#realtime/conversations/conversations-client.ts'

export const BLOCKED_USERS_KEY = ['blocked-users'] as const

/**
 * A list younger than 15 seconds is shown again without a new read.
 */
export function useBlockedUsers(enabled = true) {
  return useQuery({
    queryKey: BLOCKED_USERS_KEY,
    queryFn: conversationSettingsApi.listBlocked,
    staleTime: 15_000,
    // Without a network it would otherwise wait in silence, behind "Loading…".
    networkMode: 'always',
    enabled,
  })
}

/**
 * Spares a new read by editing the held list, so call it only once the block is known to be
 * lifted.
 */
export function forgetBlockedUser(userId: string): void {
  void changeHeld<BlockedUser[]>(queryClient, BLOCKED_USERS_KEY, (blocked) =>
    blocked.filter((entry) => entry.userId !== userId),
  )
}

export const blockedUserName = ({ displayName, userId }: BlockedUser) =>
  displayNameFor({ name: displayName, userId })
