import { expect, test, vi } from 'vitest'
import common from '#i18n/common/push-toast.en.ts'
import { pushToastFor, unwrapPushMessage } from './push-toasts.ts'

vi.stubGlobal('location', { origin: 'https://app.example' })

test('a notification for the open page becomes a toast that leads to its path', () => {
  const data = { type: 'assistant.reply_ready', url: '/chat/7', apc: 'practitioner' }
  expect(pushToastFor(unwrapPushMessage({ kind: 'quorel:push', data }))).toEqual({
    titleKey: 'pushToast.assistantReply.title',
    bodyKey: 'pushToast.assistantReply.body',
    path: '/chat/7?apc=practitioner',
  })
  expect(common.pushToast.assistantReply.title).toBe('Quorel replied')
  for (const url of ['https://evil.example/', '//evil.example', '/\\evil.example', undefined]) {
    expect(pushToastFor({ ...data, url })?.path).toBe('/')
  }
})

test.each([
  ['a chat, which shows it itself', { kind: 'quorel:push', data: { type: 'chat.message' } }],
  ['a name that every object has', { kind: 'quorel:push', data: { type: 'toString' } }],
  ['no type', { kind: 'quorel:push', data: null }],
  ['another message', { kind: 'quorel:other', data: { type: 'assistant.checkin' } }],
  ['no envelope', { type: 'assistant.checkin' }],
  ['nothing', null],
])('no toast for %s', (_what, message) => {
  expect(pushToastFor(unwrapPushMessage(message))).toBeNull()
})
