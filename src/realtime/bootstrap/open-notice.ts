import { featureFlags } from '#core/config/feature-flags.ts'
import { apiClient } from '#core/http/api-client.ts'
import { shellNavigate } from '#core/navigation/shell-navigation.ts'
import { ROOMS_BASE } from '#core/records/room.ts'
import { pathSegment } from '#lib/path-segment.ts'

async function communityPathOf(roomId: string): Promise<string> {
  await apiClient.get(`${ROOMS_BASE}/${pathSegment(roomId)}/preview`)
  return `/rooms/${pathSegment(roomId)}`
}

/** A notice does not say which kind of room its message is from: only the rooms service knows its own. */
export async function openNotice(path: string): Promise<void> {
  const roomId = /^\/room\/(.+)/.exec(path)?.[1]
  if (!roomId || !featureFlags.rooms()) return shellNavigate(path)
  const askedAt = location.pathname
  const target = await communityPathOf(roomId).catch(() => path)
  if (location.pathname === askedAt) shellNavigate(target)
}
