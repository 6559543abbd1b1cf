import { useEffect, useMemo } from 'react'
import type { Conversation } from '#core/records/conversation.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { useConferenceStore } from '#live/conference-store.ts'
import { userProfileService } from '#live/profiles.ts'
import { useRoomCall, useRoomSocket } from '#live/session/use-room-call.ts'
import { chatTexts } from '#realtime/operations/chat-texts.ts'
import { ChatV2Api } from '#realtime/operations/chat-v2-api.ts'
import { toast } from '#ui/toast.ts'
import { useModeration } from '../people/admin-actions.ts'
import type { Moderation, SelfRole } from '../people/roles.ts'

interface GroupConferenceOptions {
  conversationId: string
  conversation: Conversation
  /** The conference has made way for another session, or was not let in. */
  onEnd(): void
}

/** A group's conference. Its members' names are known beforehand; listed is only who has come. */
export function useGroupConference({
  conversationId,
  conversation,
  onEnd,
}: GroupConferenceOptions) {
  const { participants: members } = conversation
  useEffect(() => userProfileService.learnFrom(members), [members])
  const participants = members.map(({ userId }) => userId)
  useRoomSocket({ conversationId, chatType: 'room', participants })
  return useRoomCall({ conversationId, owner: { kind: 'conference', id: conversationId, onEnd } })
}

/** Every member may speak. */
export function useGroupSelfRole(): SelfRole {
  const selfId = useAuthStore((auth) => auth.userId) ?? ''
  const isGroupAdmin = useConferenceStore((state) => state.hostUserIds.includes(selfId))
  return { canManage: isGroupAdmin, isHost: isGroupAdmin, canSpeak: true }
}

/** What a group's admins may do. Nobody raises a hand there, and its roles are the group's own. */
export function useGroupConferenceActions(options: {
  conversationId: string
  isGroupAdmin: boolean
}): Moderation {
  const { conversationId, isGroupAdmin } = options
  const { onMute, onUnmute, onBlock } = useModeration(conversationId)
  return useMemo(() => {
    const onUnblock = (userId: string) =>
      ChatV2Api.unblockUser(conversationId, userId).then(
        () => toast.success(chatTexts()('conference.toasts.participantUnblocked')),
        (failure: Error) => toast.error(failure.message),
      )
    return isGroupAdmin ? { onMute, onUnmute, onBlock, onUnblock } : {}
  }, [conversationId, isGroupAdmin, onMute, onUnmute, onBlock])
}
