import { expect, it } from 'vitest'
import type { Conversation } from '#core/records/conversation.ts'
import { searchConversations } from './conversation-search.ts'

const conversation = (
  conversationId: string,
  title: string,
  [userId, name]: [string, string],
  lastMessageText: string,
) =>
  ({
    conversationId,
    title,
    participants: [{ userId, name }],
    metadata: { lastMessageText },
  }) as unknown as Conversation

const LIST = [
  conversation('bot', 'Helper', ['fbot_quorel', 'Helper'], 'Hello'),
  conversation('group', 'Quiet evenings', ['u1', 'سارا'], 'See you'),
  conversation('friend', 'Amir', ['u2', 'Amir Karimi'], 'About the question'),
  conversation('practice', '', ['u3', 'الهام نیک‌روش'], 'ساعت ۴'),
]

it.each([
  ['  ', ['bot', 'group', 'friend', 'practice']],
  ['Q', ['bot', 'group', 'friend']],
  ['کورل ', ['bot']],
  ['سارا', ['group']],
  ['karimi', ['friend']],
  ['amir ', ['friend']],
  ['amir karimi ', ['friend']],
  ['hello there', []],
  ['كورل', ['bot']],
  ['نيك‌روش', ['practice']],
  ['نیک روش', ['practice']],
  ['نیکروش', ['practice']],
  ['ساعت 4', ['practice']],
])('"%s" finds %j', (query, found) => {
  expect(searchConversations(LIST, query).map((each) => each.conversationId)).toEqual(found)
})
