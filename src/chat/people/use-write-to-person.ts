import { useNavigate } from 'react-router'
import { rememberContact } from '#core/people/contact-names.ts'
import { directConversationId } from '#lib/messages/conversation-ids.ts'
import { relationshipsApi } from '#realtime/people/people-directory.ts'

interface Person {
  userId: string
  name?: string | null
}

/** Leads from somebody's profile to the chat with them alone, whether or not there was one before. */
export function useWriteToPerson(ownUserId: string) {
  const navigate = useNavigate()
  return ({ userId, name }: Person, username: string | null, leave: () => void) => {
    rememberContact(userId, { username, displayName: name })
    void relationshipsApi.recordFriend(userId)
    leave()
    void navigate(`/chat/${directConversationId(ownUserId, userId)}`)
  }
}
