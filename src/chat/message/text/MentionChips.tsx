import type { ReactNode } from 'react'
import { type MentionMember, mentionLabel, splitMentions } from './mentions.ts'

/** Draws a text with the mentions in it as chips; those of known people open their profile. */
export function renderMentionChips(
  text: string,
  isOwn: boolean,
  members: readonly MentionMember[],
  onOpenProfile?: (userId: string) => void,
): ReactNode {
  const look = `inline rounded-sm px-1 font-semibold ${isOwn ? 'bg-own-well text-on-dark' : 'bg-info-tint text-info-text'}`
  return splitMentions(text, members).map((piece, index) => {
    const { member, unresolved } = piece
    if (!member && !unresolved) return piece.text
    // biome-ignore-start lint/suspicious/noArrayIndexKey: pieces of a text have no other name.
    if (!member || !onOpenProfile) {
      return (
        <bdi key={index} className={look}>
          {mentionLabel(piece)}
        </bdi>
      )
    }
    return (
      <button
        key={index}
        type="button"
        onClick={(event) => {
          event.stopPropagation()
          onOpenProfile(member.userId)
        }}
        className={look}
      >
        <bdi>{mentionLabel(piece)}</bdi>
      </button>
    )
    // biome-ignore-end lint/suspicious/noArrayIndexKey: as above.
  })
}
