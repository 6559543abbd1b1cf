import { beforeEach, expect, test, vi } from 'vitest'
import { chatJumpStore } from './chat-jump-store.ts'

const goTo = (idx: number) => vi.stubGlobal('history', { state: { idx } })

beforeEach(() => chatJumpStore.getState().settle())

test('the way back leads to the message that opened the page, once', () => {
  const { leaveFrom, takeReturn } = chatJumpStore.getState()
  goTo(2)
  leaveFrom('m1')
  goTo(5)
  expect(takeReturn()).toBe(-3)
  const first = chatJumpStore.getState().jump
  expect(first).toMatchObject({ messageId: 'm1' })
  expect(takeReturn(), 'taken already').toBeUndefined()

  leaveFrom('m1')
  expect(takeReturn(), 'the page took the place of the chat').toBeUndefined()
  expect(chatJumpStore.getState().jump?.nonce).toBeGreaterThan(first?.nonce ?? 0)
})

test('the 200 newest declined offers are remembered, each once', () => {
  const { closeCard } = chatJumpStore.getState()
  for (let id = 0; id <= 200; id++) closeCard(`m${id}`)
  closeCard('m200')
  const { closedCards } = chatJumpStore.getState()
  expect(closedCards).toHaveLength(200)
  expect([closedCards[0], closedCards[199]]).toEqual(['m1', 'm200'])
})
