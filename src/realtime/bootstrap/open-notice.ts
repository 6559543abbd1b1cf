import { identityMeQueryKey } from '#core/cache/identity.ts'
import { queryClient } from '#core/cache/query-client.ts'
import { featureFlags } from '#core/config/feature-flags.ts'
import { apiClient } from '#core/http/api-client.ts'
import { shellNavigate } from '#core/navigation/shell-navigation.ts'
import { PRACTITIONER_HOME } from '#core/navigation/tabs.ts'
import { personaStateOf } from '#core/persona/model.ts'
import { ROOMS_BASE } from '#core/records/room.ts'
import type { IdentityMe } from '#core/session/auth-client.ts'
import { tokenApc } from '#core/session/claims.ts'
import { currentAccessToken } from '#core/session/page-session.ts'
import { pathSegment } from '#lib/path-segment.ts'

async function communityPathOf(roomId: string): Promise<string> {
  await apiClient.get(`${ROOMS_BASE}/${pathSegment(roomId)}/preview`)
  return `/rooms/${pathSegment(roomId)}`
}

/** Adds to a path the home that it belongs to: who has two finds people's messages in the family's. */
export function inItsHome(path: string): string {
  const me = queryClient.getQueryData<IdentityMe>(identityMeQueryKey)
  const { active, personas } = personaStateOf(me, tokenApc(currentAccessToken()))
  const isElsewhere = active === 'practitioner' && !path.startsWith(PRACTITIONER_HOME)
  return isElsewhere && personas.includes('guardian') ? `${path}?apc=family` : path
}

/** A notice does not say which kind of room its message is from: only the rooms service knows its own. */
export async function openNotice(path: string): Promise<void> {
  const roomId = /^\/room\/(.+)/.exec(path)?.[1]
  if (!roomId || !featureFlags.rooms()) return shellNavigate(inItsHome(path))
  const askedAt = location.pathname
  const target = await communityPathOf(roomId).catch(() => path)
  if (location.pathname === askedAt) shellNavigate(inItsHome(target))
}
