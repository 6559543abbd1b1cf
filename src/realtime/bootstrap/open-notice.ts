import { identityMeQueryKey } from '#core/cache/identity.ts'
import { queryClient } from '#core/cache/query-client.ts'
import { featureFlags, isAssistantShell } from '#core/config/feature-flags.ts'
import { PRACTITIONER_HOME } from '#core/navigation/tabs.ts'
import { personaStateOf } from '#core/persona/model.ts'
import type { IdentityMe } from '#core/session/auth-client.ts'
import { tokenApc } from '#core/session/claims.ts'
import { currentAccessToken } from '#core/session/page-session.ts'
import { isAssistantUserId } from '#lib/messages/bot-ids.ts'
import { readConversation } from '../conversations/conversation-list.ts'
import type { NotificationMessagePayload } from '../sockets/notifications-socket.ts'

const activePersonas = () =>
  personaStateOf(
    queryClient.getQueryData<IdentityMe>(identityMeQueryKey),
    tokenApc(currentAccessToken()),
  )

/**
 * Whether the person can read this message anywhere. Only a family has chats with people; where the assistant
 * is the home they have no page there either, but for the groups that look after a child.
 */
export async function hasPageFor(message: NotificationMessagePayload): Promise<boolean> {
  const { conversationId = '', conversationType, senderId } = message
  if (isAssistantUserId(senderId)) return true
  const { active, personas } = activePersonas()
  if (active === 'practitioner' && !personas.includes('guardian')) return false
  if (!isAssistantShell()) return true
  if (conversationType === 'room') return featureFlags.rooms()
  if (conversationType !== 'group' || !featureFlags.lumeth()) return false
  const group = await readConversation(conversationId).catch(() => null)
  return group?.kind === 'care_group'
}

/** Adds to a path the home that it belongs to: who has two finds people's messages in the family's. */
export function inItsHome(path: string): string {
  const { active, personas } = activePersonas()
  const isElsewhere = active === 'practitioner' && !path.startsWith(PRACTITIONER_HOME)
  return isElsewhere && personas.includes('guardian') ? `${path}?apc=family` : path
}
