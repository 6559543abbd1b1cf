import { afterEach, expect, it, vi } from 'vitest'
import { buildClientMeta, isAssistantConversationId } from './client-meta.ts'

afterEach(() => vi.unstubAllEnvs())

it.each([
  ['Asia/Tehran', 210, '2026-01-05T03:34:09+03:30'],
  ['America/St_Johns', -210, '2026-01-04T20:34:09-03:30'],
  ['UTC', 0, '2026-01-05T00:04:09+00:00'],
])('tells the time on the wall in %s', (tz, utcOffsetMinutes, clientTimeIso) => {
  vi.stubEnv('TZ', tz)
  expect(buildClientMeta(new Date('2026-01-05T00:04:09.120Z'))).toEqual({
    tz,
    utcOffsetMinutes,
    clientTimeIso,
    sentAtUtc: '2026-01-05T00:04:09.120Z',
  })
})

it.each([
  ['c:fbot_quorel:u1', true],
  ['c:u1:fbot_other', true],
  ['c:u1:qbot_news', false],
  ['group:fbot_quorel', false],
])('%s is a chat with the assistant: %s', (id, isOne) => {
  expect(isAssistantConversationId(id)).toBe(isOne)
})
