import { expect, it } from 'vitest'
import { resolveChatFeatures } from './chat-features.ts'
import { directConversationFromId } from './direct-conversation.ts'

it.each([
  ['room', {}, true, { header: false, seenReceipts: false, comments: false }],
  ['room', { comments: true }, false, { comments: true, quickReactionsOnly: true }],
  ['group', { header: true }, true, { header: true, memberProfile: true }],
  [
    'group',
    { memberProfile: false, header: undefined },
    true,
    { header: false, memberProfile: false },
  ],
] as const)(
  'gives a chat of type "%s" that asks for %o what it needs',
  (type, wanted, embedded, features) => {
    expect(resolveChatFeatures(type, wanted, embedded)).toMatchObject(features)
  },
)

it.each([
  ['c:a:b', 'a', ['a', 'b']],
  ['c:b:a', 'a', ['b', 'a']],
  ['c:b:a', 'x', null],
  ['c:a', 'a', null],
  ['c:a:', 'a', null],
  ['c:a:b:d', 'a', null],
  ['g:a:b', 'a', null],
  ['c:a:b', null, null],
])('opens %s for %s', (conversationId, userId, people) => {
  const conversation = directConversationFromId(conversationId, userId)
  expect(conversation?.participants.map((each) => each.userId) ?? null).toEqual(people)
})
