import { expect, it, vi } from 'vitest'
import { createFakeClock } from '../../../services/testing/fake-clock.ts'
import { SOCKET_EVENT_CATALOGUE } from './event-catalogue.ts'
import { categorizeEvent, createSocketLogger } from './socket-log.ts'

const createLogger = () => createSocketLogger(createFakeClock(0))

it.each([
  ['chat:edited', 'message'],
  ['chat:append', 'message'],
  ['chat:appendix', 'event'],
  ['chat:seen', 'conversation'],
  ['chat:create-group', 'event'],
  ['chat:create-room', 'room'],
  ['room:transport-connected', 'sfu'],
  ['room:new-producer', 'room'],
  ['notification:message', 'notification'],
  ['connect_error', 'connection'],
])('takes %s for %s', (event, category) => {
  expect(categorizeEvent(event)).toBe(category)
})

it('keeps the last 500 entries in their order, and tells of each', () => {
  const log = createLogger()
  const heard = vi.fn()
  const stop = log.subscribe(heard)
  for (let entry = 1; entry <= 1203; entry++) log.lifecycle('system', String(entry))
  stop()
  log.clearBuffer()
  expect(log.getBuffer()).toEqual([])
  for (let entry = 1; entry <= 1203; entry++) log.lifecycle('system', String(entry))

  const kept = log.getBuffer()
  expect(kept.map(({ summary }) => Number(summary))).toEqual(
    Array.from({ length: 500 }, (_, index) => 704 + index),
  )
  expect(new Set(kept.map(({ id }) => id)).size).toBe(500)
  expect(heard).toHaveBeenCalledTimes(1203)
})

it('prints only when asked to, and details only where there are some', () => {
  const log = createLogger()
  const line = vi.spyOn(console, 'log').mockImplementation(() => {})
  const group = vi.spyOn(console, 'groupCollapsed').mockImplementation(() => {})
  log.connection('chat', 'Quiet')
  expect(line).not.toHaveBeenCalled()
  log.enabled = true
  log.connection('chat', 'Without')
  expect(group).not.toHaveBeenCalled()
  log.inbound('chat', 'chat:seen', 'With', { upToSeq: 3 })
  expect(group.mock.calls[0]?.[0]).toMatch(/\[chat\] ◀ %cchat:seen%c — With$/)
  expect(line.mock.calls.slice(1)).toEqual([
    ['Data:', { upToSeq: 3 }],
    ['Timestamp:', '1970-01-01T00:00:00.000Z'],
  ])
  vi.restoreAllMocks()
})

it('knows every event of the protocol', () => {
  const count = (keep: (row: (typeof SOCKET_EVENT_CATALOGUE)[number]) => boolean) =>
    SOCKET_EVENT_CATALOGUE.filter(keep).length
  expect([
    count(() => true),
    count(({ direction }) => direction === 's2c'),
    count(({ implemented }) => !implemented),
    count(({ payloadType }) => !payloadType),
  ]).toEqual([111, 65, 27, 5])
})
