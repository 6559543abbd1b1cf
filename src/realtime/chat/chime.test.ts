/*
 * Checks when the chat chime sounds and when it lets the audio go, against a fake audio context
 * that records the start time of each tone. One chime makes two tones, so the tests count tones in
 * pairs.
 */
import { expect, it, vi } from 'vitest'
import { createPageSound } from '#core/page/sound.ts'
import { storedValues } from '#core/page/storage.ts'
import { createFakeClock } from '../../../services/testing/fake-clock.ts'
import { createChime } from './chime.ts'

/** Counts the tones; whatever else a platform's sound can do is accepted. */
function fakeAudio() {
  const tones: number[] = []
  // Calling it or reading nearly any property gives the same proxy back, so a chain of any length
  // works.
  const anything: unknown = new Proxy(() => anything, {
    // With a callable `then`, awaiting the proxy would treat it as a promise that never settles.
    get: (_target, name) => (name === 'value' || name === 'then' ? undefined : anything),
    set: () => true,
  })
  const oscillators: { start(at: number): void; onended?(): void }[] = []
  const context = {
    state: 'running',
    currentTime: 10,
    resume: async () => undefined,
    suspend: vi.fn(async () => undefined),
    createOscillator() {
      const tone = { frequency: {}, connect() {}, stop() {}, start: (at: number) => tones.push(at) }
      oscillators.push(tone)
      return tone
    },
    createGain: () => anything,
  }
  const open = () => context as unknown as AudioContext
  return { tones, oscillators, context, sound: createPageSound(createFakeClock(), open, false) }
}

it('sounds once for messages that come together, unless it is switched off', async () => {
  const clock = createFakeClock()
  const settings = new Map<string, string>()
  const storage = storedValues(() => ({
    getItem: (key) => settings.get(key) ?? null,
    setItem: (key, value) => settings.set(key, value),
    removeItem: (key) => settings.delete(key),
  }))
  const { tones, sound } = fakeAudio()
  const chime = createChime(clock, storage, sound)

  chime()
  await clock.advance(1499)
  chime()
  // The context stands at 10 and the notes start 0 and 0.09 later; the second call, at 1499 ms,
  // came within the pause and added nothing.
  expect(tones).toEqual([10, 10.09])
  // Now 1500 ms have passed, so only the setting can keep the next call silent.
  await clock.advance(1)
  settings.set('quorel.chatSoundsEnabled', 'false')
  chime()
  expect(tones).toHaveLength(2)
  settings.set('quorel.chatSoundsEnabled', 'true')
  // Sounds at the same moment as the refused call, because a refused call does not start a new
  // pause.
  chime()
  expect(tones).toHaveLength(4)
})

it('leaves the sound running no longer than its last tone', () => {
  const { oscillators, context, sound } = fakeAudio()
  const chime = createChime(
    createFakeClock(),
    storedValues(() => null),
    sound,
  )
  chime()
  // The tones come in the order of the notes; the end of the first must not suspend the context
  // while the second still sounds.
  const [first, last] = oscillators
  first?.onended?.()
  expect(context.suspend).not.toHaveBeenCalled()
  last?.onended?.()
  expect(context.suspend).toHaveBeenCalled()
})
