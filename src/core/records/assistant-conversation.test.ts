import { expect, test } from 'vitest'
import { withAssistantConversation } from './assistant-conversation.ts'
import type { Conversation } from './conversation.ts'

const withAssistant = (type: Conversation['type']): Conversation => ({
  conversationId: 'x',
  type,
  title: null,
  avatarUrl: null,
  participants: [{ userId: 'u1' }, { userId: 'fbot_other' }],
  metadata: null,
  batchIds: [],
  totalBatches: 0,
})

test('everybody finds one conversation with the assistant', () => {
  const group = withAssistant('group')
  expect(withAssistantConversation([group], 'u1')).toMatchObject([
    { conversationId: 'c:fbot_quorel:u1', type: 'direct' },
    group,
  ])
  expect(withAssistantConversation([], 'a1')[0]?.conversationId).toBe('c:a1:fbot_quorel')

  const direct = [withAssistant('direct')]
  expect(withAssistantConversation(direct, 'u1')).toBe(direct)
  for (const userId of [null, 'qbot_1', 'fbot_1', 'dev-1']) {
    expect(withAssistantConversation([], userId)).toEqual([])
  }
})
