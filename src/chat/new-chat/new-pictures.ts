/*
 * Reads the conversation list from the cache, and gives a new group its pictures within a time
 * limit. The uploads race against a clock. When the clock wins, the caller gets an error while the
 * uploads run on, and the isLate flag makes them look at the list before they set anything.
 */
import type { QueryClient } from '@tanstack/react-query'
import type { ConversationList } from '#core/cache/conversation-lists.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { currentLanguage, textsIn } from '#core/language/language.ts'
import { type Clock, wait } from '#core/page/clock.ts'
import type { Conversation } from '#core/records/conversation.ts'
import { invalidateConversations } from '#realtime/messages/message-cache.ts'
import {
  type ConversationAdmin,
  GROUP_IMAGE_UPLOAD_TIMEOUT_MS,
} from '#realtime/people/conversation-admin.ts'
import type { GroupRequest } from './new-chat-request.ts'

export interface NewPicturesParts {
  cache: QueryClient
  clock: Clock
  admin: Pick<ConversationAdmin, 'updateConversation'>
  upload(file: File, conversationId: string, slot: 'avatar' | 'cover'): Promise<string>
}

export function listedConversations(cache: QueryClient): Conversation[] {
  return cache.getQueryData<ConversationList>(queryKeys.conversations.list())?.conversations ?? []
}

/**
 * Uploads the pictures of a group that was just made, and sets them together. Fails when that takes
 * too long; they are then still set once they are there, but never over one that was set meanwhile.
 */
export async function setNewPictures(
  conversationId: string,
  { avatarFile, coverFile }: Pick<GroupRequest, 'avatarFile' | 'coverFile'>,
  { cache, clock, admin, upload }: NewPicturesParts,
  isSamePerson: () => boolean,
): Promise<void> {
  let isLate = false

  async function setAll(): Promise<void> {
    // A picture that was not chosen comes out as undefined; one failed upload fails both.
    const [avatarUrl, coverUrl] = await Promise.all([
      avatarFile && upload(avatarFile, conversationId, 'avatar'),
      coverFile && upload(coverFile, conversationId, 'cover'),
    ])
    if (!isSamePerson()) return
    const listed = listedConversations(cache).find((it) => it.conversationId === conversationId)
    // In time, nothing is compared. Late, with an avatar listed and no cover, only coverUrl is
    // sent.
    const has = isLate ? listed : undefined
    const pictures = {
      ...(avatarUrl && !has?.avatarUrl && { avatarUrl }),
      ...(coverUrl && !has?.coverUrl && { coverUrl }),
    }
    if (Object.keys(pictures).length === 0) return
    await admin.updateConversation(conversationId, pictures)
    // The flag is read again, as time may run out during the update. In time, the caller refreshes
    // the list; late, it has gone on without waiting.
    if (isLate) await invalidateConversations(cache)
  }

  async function giveUp(): Promise<never> {
    await wait(clock, GROUP_IMAGE_UPLOAD_TIMEOUT_MS)
    isLate = true
    throw new Error(textsIn(currentLanguage(), 'auth')('layout.newChat.imagesLate'))
  }

  // The race does not stop the loser, but it does handle its rejection: a giveUp that ends after
  // the pictures are set disturbs nobody.
  await Promise.race([setAll(), giveUp()])
}
