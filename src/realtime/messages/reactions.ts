import type { MessageReaction } from '#core/records/message.ts'
import { listOf, numberOrNull } from '#lib/readers.ts'

/** Reactions travel as their place in this table, so its order never changes. */
export const REACTION_EMOJIS = [
  ...['😀', '👍', '❤️', '😂', '😮', '😢', '😡', '🔥', '👏', '💯'],
  ...['🤔', '😍', '🙏', '✨', '💪', '🎉', '💀', '🤯', '😎', '🌟'],
  ...['💡', '🚀', '✅', '❌', '⚠️', '📌', '🔖', '💬', '📢', '🎯'],
  '⭐',
] as const

/** How the assistant's answers are rated. The second is no emoji of the table. */
export const RATING_UP_CODE = 1
export const RATING_DOWN_CODE = 31

/** A second press within this time is the same one. */
export const DOUBLE_TAP_MS = 400

export function reactionEmojiAt(code: number): string {
  return REACTION_EMOJIS[code] ?? '❓'
}

/** Each person's reactions, by user id. */
export type WireReactions = Readonly<Record<string, readonly number[] | null | undefined>>

export function shortUserId(userId: string): string {
  const id = String(userId)
  return id.length < 6 ? id : id.slice(0, 3) + id.slice(-3)
}

export function flattenReactions(reactions: WireReactions | null | undefined): MessageReaction[] {
  return Object.entries(reactions ?? {}).flatMap(([userId, codes]) =>
    listOf(codes, numberOrNull).map((reaction) => ({
      reaction,
      userId,
      userIdShort: shortUserId(userId),
    })),
  )
}

export interface ReactionSummary {
  reaction: number
  count: number
  hasCurrentUser: boolean
}

/** One entry for each emoji under a message. */
export function summariseReactions(
  reactions: readonly MessageReaction[] | null | undefined,
  ownUserId: string | null,
): ReactionSummary[] {
  const summaries = new Map<number, ReactionSummary>()
  for (const { reaction, userId } of reactions ?? []) {
    const { count, hasCurrentUser } = summaries.get(reaction) ?? { count: 0, hasCurrentUser: false }
    summaries.set(reaction, {
      reaction,
      count: count + 1,
      hasCurrentUser: hasCurrentUser || userId === ownUserId,
    })
  }
  return [...summaries.values()].sort((a, b) => a.reaction - b.reaction)
}

/** A person has one reaction on a message; the same again takes it back. */
export function toggleReaction(
  reactions: readonly MessageReaction[],
  reaction: number,
  userId: string,
): MessageReaction[] {
  const isSame = (each: MessageReaction) => each.userId === userId && each.reaction === reaction
  if (reactions.some(isSame)) return reactions.filter((each) => !isSame(each))
  const ofOthers = reactions.filter((each) => each.userId !== userId)
  return [...ofOthers, { reaction, userId, userIdShort: shortUserId(userId) }]
}
