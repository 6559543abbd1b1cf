import { expect, it } from 'vitest'
import { createFakeClock } from '../../../../services/testing/fake-clock.ts'
import { createChatActivityEmitter } from './chat-activity-emitter.ts'

function emitterUnderTest(isEnabled = true) {
  const clock = createFakeClock()
  const began = clock.now()
  const sent: string[] = []
  const channel = {
    emit: (id: string, kind: string, state: string) =>
      sent.push(`${(clock.now() - began) / 1000} ${id} ${kind} ${state}`),
  }
  const emitter = createChatActivityEmitter('c1', isEnabled, { channel, clock })
  return { clock, sent, emitter }
}

it('says every three seconds that somebody types, and once that they stopped', async () => {
  const { clock, sent, emitter } = emitterUnderTest()
  for (let key = 0; key <= 25; key++) {
    emitter.notifyTyping(true)
    if (key < 25) await clock.advance(400)
  }
  await clock.advance(60_000)
  expect(sent).toEqual([
    '0 c1 typing start',
    '3.2 c1 typing start',
    '6.4 c1 typing start',
    '9.6 c1 typing start',
    '14.5 c1 typing stop',
  ])
})

it('stops at once for an empty text, and starts again without waiting', async () => {
  const { sent, emitter } = emitterUnderTest()
  emitter.notifyTyping(false)
  emitter.notifyTyping(true)
  emitter.notifyTyping(false)
  emitter.notifyTyping(true)
  expect(sent).toEqual(['0 c1 typing start', '0 c1 typing stop', '0 c1 typing start'])
})

it('repeats what lasts until it ends, and leaves nothing open', async () => {
  const { clock, sent, emitter } = emitterUnderTest()
  emitter.setOngoing('voice', false)
  emitter.setOngoing('voice', true)
  emitter.setOngoing('voice', true)
  await clock.advance(4000)
  emitter.notifyTyping(true)
  emitter.stopEverything()
  await clock.advance(60_000)
  expect(sent).toEqual([
    '0 c1 voice start',
    '3.5 c1 voice start',
    '4 c1 typing start',
    '4 c1 typing stop',
    '4 c1 voice stop',
  ])
})

it('says nothing in a room', async () => {
  const { clock, sent, emitter } = emitterUnderTest(false)
  emitter.notifyTyping(true)
  emitter.setOngoing('voice', true)
  await clock.advance(10_000)
  emitter.stopEverything()
  expect(sent).toEqual([])
})
