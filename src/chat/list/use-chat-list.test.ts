/*
 * Runs `conversationsToShow` over small hand-made lists and compares only ids and their order.
 * Rooms, pinning, search and the added assistant conversation are checked without rendering a
 * hook.
 */
import { expect, it } from 'vitest'
import type { Conversation } from '#core/records/conversation.ts'
import { ASSISTANT_UID, assistantConversationId } from '#lib/messages/bot-ids.ts'
import { conversationsToShow } from './use-chat-list.ts'

const entry = (conversationId: string, rest: Partial<Conversation> = {}): Conversation => ({
  ...{ conversationId, type: 'group', title: conversationId, avatarUrl: null, participants: [] },
  ...{ metadata: null, batchIds: [], totalBatches: 0 },
  ...rest,
})
const bot = [{ userId: ASSISTANT_UID }]
/**
 * The assistant's chat stands last here, so that its move to the front shows. The care group has
 * the assistant as a participant too, yet must keep its place.
 */
const LISTED = [
  entry('walks'),
  entry('stage', { type: 'room' }),
  entry('care', { kind: 'care_group', participants: bot }),
  entry('help', { type: 'direct', title: null, participants: bot }),
]
const ids = (...given: Parameters<typeof conversationsToShow>) =>
  conversationsToShow(...given).map(({ conversationId }) => conversationId)

// A query of two spaces is trimmed to nothing, so it counts as no search.
it('shows the assistant first, the others as they came, and no rooms', () => {
  expect(ids(LISTED, '  ', 'me')).toEqual(['help', 'walks', 'care'])
})

it('offers the assistant to whoever has not written to it, but does not let a search find it', () => {
  expect(ids([], '', 'me')).toEqual([assistantConversationId('me')])
  expect(ids([], '', 'dev-me')).toEqual([])
  expect(ids([], 'quorel', 'me')).toEqual([])
  expect(ids(LISTED, 'WALK', 'me')).toEqual(['walks'])
})
