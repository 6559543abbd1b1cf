import { HandHeart, Megaphone, UsersRound } from 'lucide-react'
import { displayNameFor, initialsFor } from '#core/people/display-name.ts'
import type { Conversation } from '#core/records/conversation.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { Avatar } from '#ui/avatar/Avatar.tsx'
import { AvatarFallback } from '#ui/avatar/AvatarFallback.tsx'
import { AvatarImage } from '#ui/avatar/AvatarImage.tsx'
import { BrandRoundMark } from '#ui/brand/BrandRoundMark.tsx'
import { useAssetUrl } from '#uploads/stored/use-attachment-url.ts'
import { avatarToneFor, isPinned, peerOf } from './row-text.ts'

const SIZE = 48

interface ConversationFaceProps {
  conversation: Conversation
  title: string
}

/** The round picture of a row: a person, a group, or what kind of conversation it is. */
export function ConversationFace({ conversation, title }: ConversationFaceProps) {
  const selfId = useAuthStore((state) => state.userId)
  const peer = peerOf(conversation, selfId)
  const src = useAssetUrl(conversation.avatarUrl || peer?.avatarUrl)
  const tone = avatarToneFor(title)

  if (isPinned(conversation)) return <BrandRoundMark className="text-[3rem]" />
  if (conversation.kind === 'care_group') {
    return (
      <Avatar aria-hidden="true" size={SIZE} tone="honey">
        <AvatarFallback>
          <HandHeart />
        </AvatarFallback>
      </Avatar>
    )
  }
  if (conversation.type !== 'direct' && !src) {
    return (
      <Avatar aria-hidden="true" size={SIZE} tone={tone}>
        <AvatarFallback>
          {conversation.type === 'group' ? <UsersRound /> : <Megaphone />}
        </AvatarFallback>
      </Avatar>
    )
  }
  const isNamedByTitle = conversation.avatarUrl || conversation.type !== 'direct'
  const initials = isNamedByTitle
    ? [...title].slice(0, 2).join('').toUpperCase()
    : initialsFor(peer ? displayNameFor(peer) : 'Contact')
  return (
    <Avatar aria-hidden="true" size={SIZE} tone={tone}>
      {src && <AvatarImage src={src} />}
      <AvatarFallback>{initials}</AvatarFallback>
    </Avatar>
  )
}
