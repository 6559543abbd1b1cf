/*
 * Picks the round picture of a row by the first case that fits: pinned, care group, then Picture
 * for the rest. Picture prefers the conversation's own image to that of the other person, and
 * falls back to initials or an icon. The address of an image is resolved only once the row comes
 * near the visible part of the list.
 */
import { HandHeart, Megaphone, UsersRound } from 'lucide-react'
import { displayNameFor, initialsFor } from '#core/people/display-name.ts'
import type { Conversation } from '#core/records/conversation.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { Avatar, AvatarFallback, AvatarImage } from '#ui/avatar/Avatar.tsx'
import { BrandRoundMark } from '#ui/brand/BrandRoundMark.tsx'
import { useAssetUrl } from '#uploads/stored/use-attachment-url.ts'
import { useInView } from '../details/use-in-view.ts'
import { avatarToneFor, isPinned, peerOf } from './row-text.ts'

interface ConversationFaceProps {
  conversation: Conversation
  title: string
}

/** The round picture of a row: of a person or a group, else what kind of conversation it is. */
export function ConversationFace({ conversation, title }: ConversationFaceProps) {
  if (isPinned(conversation)) return <BrandRoundMark className="text-[48px]" />
  if (conversation.kind === 'care_group') {
    return (
      <Avatar aria-hidden="true" size={48} tone="honey">
        <AvatarFallback>
          <HandHeart />
        </AvatarFallback>
      </Avatar>
    )
  }
  return <Picture conversation={conversation} title={title} />
}

function Picture({ conversation, title }: ConversationFaceProps) {
  const selfId = useAuthStore((state) => state.userId)
  const { type, avatarUrl } = conversation
  const peer = peerOf(conversation, selfId)
  // An empty address counts as none here, which ?? would not do.
  const picture = avatarUrl || peer?.avatarUrl
  // A long list would otherwise ask for the addresses of a hundred pictures at once.
  const [face, isInView] = useInView({ rootMargin: '300px' })
  const src = useAssetUrl(isInView ? picture : null)

  // Spreading splits the title by code points, so an emoji in front is not cut in half as slicing
  // the string could do. "Walks" gives WA.
  const initials =
    type === 'direct' && !avatarUrl
      ? initialsFor(peer ? displayNameFor(peer) : 'Contact')
      : [...title].slice(0, 2).join('').toUpperCase()
  // Outside direct chats, the icon stands where there is no image, and the initials stand behind
  // one.
  const kind = type === 'group' ? <UsersRound /> : <Megaphone />
  return (
    <Avatar
      ref={picture ? face : undefined}
      aria-hidden="true"
      size={48}
      tone={avatarToneFor(title)}
    >
      {src && <AvatarImage src={src} />}
      <AvatarFallback>{type === 'direct' || src ? initials : kind}</AvatarFallback>
    </Avatar>
  )
}
