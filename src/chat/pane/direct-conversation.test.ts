import { expect, it } from 'vitest'
import { directConversationFromId } from './direct-conversation.ts'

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
