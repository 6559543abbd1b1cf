import {
  changeMessage,
  type MessagePage,
  removeMessages,
  tombstone,
} from '../messages/message-pages.ts'
import { flattenReactions, type WireReactions } from '../messages/reactions.ts'

/** What live events do to a message, as changes of the cached pages. */
type Change = (pages: MessagePage[]) => MessagePage[]

export function deletion(messageId: string, deletedAt: string): Change {
  return (pages) => changeMessage(pages, messageId, (message) => tombstone(message, deletedAt))
}

export function removal(messageId: string): Change {
  return (pages) => removeMessages(pages, new Set([messageId]))
}

/** The event tells all of the message's reactions. */
export function newReactions(messageId: string, reactions: WireReactions | undefined): Change {
  return (pages) =>
    changeMessage(pages, messageId, (message) => ({
      ...message,
      reactions: flattenReactions(reactions),
    }))
}

export function oneMoreComment(messageId: string): Change {
  return (pages) =>
    changeMessage(pages, messageId, (message) => ({
      ...message,
      commentCount: (message.commentCount ?? 0) + 1,
    }))
}
