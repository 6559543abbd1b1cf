import { expect, it, vi } from 'vitest'
import type { AppendResult, NewMessage } from '#realtime/operations/chat-v2-api.ts'
import { createForwarding } from './forward-messages.ts'

const photo = { kind: 'image', meta: {} }
const items = [
  { _id: '1', text: ' first ', attachments: [] },
  { _id: '2', text: '', attachments: [photo] },
  { _id: '3', text: 'with a photo', attachments: [photo] },
  { _id: '4', text: 'last', attachments: [] },
]

it('counts honestly, and never doubles what may have arrived', async () => {
  const levels: AppendResult['level'][] = ['accepted', 'rejected', 'accepted']
  const append = vi.fn(async ({ conversationId, messageId = '' }: NewMessage) => {
    const level = levels.shift() ?? 'accepted'
    return { level, conversationId, messageId }
  })
  const { forwardMessages } = createForwarding({ append }, () => () => true)
  const sentIds = () => append.mock.calls.map(([{ body, messageId }]) => [body, messageId])

  expect(await forwardMessages('chat', items)).toEqual({ sent: 2, failed: 1, withoutMedia: 2 })
  const first = new Map(sentIds().map(([body, id]) => [body, id]))
  expect([...first.keys()]).toEqual(['first', 'with a photo', 'last'])

  append.mockClear()
  expect(await forwardMessages('chat', items)).toMatchObject({ sent: 3, failed: 0 })
  const again = new Map(sentIds().map(([body, id]) => [body, id]))
  expect(again.get('with a photo')).toBe(first.get('with a photo'))
  expect(again.get('last')).not.toBe(first.get('last'))
})

it('forwards nothing more once somebody else has signed in', async () => {
  let isSamePerson = true
  const append = vi.fn(async ({ conversationId, messageId = '' }: NewMessage) => {
    isSamePerson = false
    return { level: 'rejected', conversationId, messageId } as const
  })
  const { forwardMessages } = createForwarding({ append }, () => () => isSamePerson)
  expect(await forwardMessages('chat', items)).toBe(null)
  expect(append).toHaveBeenCalledOnce()
})
