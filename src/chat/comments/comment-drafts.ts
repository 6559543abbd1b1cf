import { create } from 'zustand'
import { holdPageWhile } from '#core/page/hold-while.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'

/** Half-written comments, by message. They stay while the panel is closed, or the chat. */
const commentDrafts = create<ReadonlyMap<string, string>>()(() => new Map())

export const commentDraftOf = (messageId: string) => commentDrafts.getState().get(messageId) ?? ''

export const useCommentDraft = (messageId: string) =>
  commentDrafts((all) => all.get(messageId) ?? '')

export function keepCommentDraft(messageId: string, text: string): void {
  commentDrafts.setState(new Map(commentDrafts.getState()).set(messageId, text), true)
}

holdPageWhile(commentDrafts, (all) => [...all.values()].some((text) => text.trim()))

onSignOut('stores', () => commentDrafts.setState(new Map(), true))
