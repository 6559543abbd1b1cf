import { expect, it } from 'vitest'
import type { Conversation } from '#core/records/conversation.ts'
import { conversationFacts, firstNamesOfOthers } from './conversation-facts.ts'
import { composerBar } from './writing/composer-bar.ts'

const group = (more: Partial<Conversation>): Conversation => ({
  conversationId: 'g',
  type: 'group',
  title: 'Family',
  avatarUrl: null,
  participants: [],
  metadata: null,
  batchIds: [],
  totalBatches: 0,
  ...more,
})

it.each([
  [{ adminOnlyMessages: true, ownerId: 'me' }, 'me', false],
  [{ adminOnlyMessages: true, ownerId: 'x', admins: ['me'] }, 'me', false],
  [{ adminOnlyMessages: true, ownerId: 'x' }, 'me', true],
  [{ adminOnlyMessages: true }, null, true],
  [{ ownerId: 'x' }, 'me', false],
])('knows who may write in a group: %o', (more, userId, isAdminOnlyForMe) => {
  expect(conversationFacts(group(more), userId).isAdminOnlyForMe).toBe(isAdminOnlyForMe)
})

it.each([
  ['care_group', false],
  [undefined, true],
] as const)('takes a group of kind %s with the assistant for a talk with it: %s', (kind, isSo) => {
  const participants = [{ userId: 'me' }, { userId: 'fbot_quorel' }]
  expect(conversationFacts(group({ kind, participants }), 'me').isAssistant).toBe(isSo)
})

it('names three others, by their first names, and nobody who has none', () => {
  const names = ['Me', 'Sara Amini', 'Amir', 'Someone', 'Reza Foroutan', 'Elham']
  const participants = names.map((name) => ({ userId: name === 'Me' ? 'me' : name, name }))
  const { names: shown, hasMore } = firstNamesOfOthers({ participants }, 'me', 'Someone')
  expect([shown, hasMore]).toEqual([['Sara', 'Amir', 'Reza'], true])
  expect(firstNamesOfOthers({ participants: [] }, 'me', '')).toEqual({ names: [], hasMore: false })
})

const free = {
  needsConsent: false,
  hasLeft: false,
  isCareOver: false,
  isPaused: false,
  commentsDisabled: false,
  isAdminOnlyForMe: false,
  blockedByMe: false,
}

it.each([
  [{}, null],
  [{ hasLeft: true, isCareOver: true }, 'left'],
  [{ isCareOver: true, isAdminOnlyForMe: true }, 'careOver'],
  [{ needsConsent: true, blockedByMe: true }, 'consent'],
])('gives the first reason why nobody can write: %o', (reasons, bar) => {
  expect(composerBar({ ...free, ...reasons })).toBe(bar)
})
