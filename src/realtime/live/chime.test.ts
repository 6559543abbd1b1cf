/*
 * Checks when the chime sounds and when it keeps silent. `createChime` gets a fake clock, settings
 * held in a Map and an audio context whose oscillators note their start times.
 */
import { expect, it } from 'vitest'
import { storedValues } from '#core/page/storage.ts'
import { createFakeClock } from '../../../services/testing/fake-clock.ts'
import { createChime } from './chime.ts'

/** Counts the tones; whatever else a platform's sound can do is accepted. */
function fakeAudio() {
  const tones: number[] = []
  // Each property and call gives the same proxy again, so chains of any length work. `then` has to
  // be undefined, or an await would take the proxy for a promise.
  const anything: unknown = new Proxy(() => anything, {
    get: (_target, name) => (name === 'value' || name === 'then' ? undefined : anything),
    set: () => true,
  })
  const context = {
    state: 'running',
    currentTime: 10,
    createOscillator: () => ({
      frequency: {},
      connect() {},
      stop() {},
      start: (at: number) => tones.push(at),
    }),
    createGain: () => anything,
  }
  return { tones, open: () => context as unknown as AudioContext }
}

it('sounds once for messages that come together, unless it is switched off', async () => {
  const clock = createFakeClock()
  const settings = new Map<string, string>()
  const storage = storedValues(() => ({
    getItem: (key) => settings.get(key) ?? null,
    setItem: (key, value) => settings.set(key, value),
    removeItem: (key) => settings.delete(key),
  }))
  const { tones, open } = fakeAudio()
  const chime = createChime(clock, storage, open)

  chime()
  // One chime is two tones, 0.09 apart from the context's time of 10. At 1499 ms the second call
  // is still silent.
  await clock.advance(1499)
  chime()
  expect(tones).toEqual([10, 10.09])
  await clock.advance(1)
  // By now 1500 ms have passed, so only the setting can silence the next call. That the one after
  // it sounds at the same moment shows that a silenced call starts no new pause.
  settings.set('quorel.chatSoundsEnabled', 'false')
  chime()
  expect(tones).toHaveLength(2)
  settings.set('quorel.chatSoundsEnabled', 'true')
  chime()
  expect(tones).toHaveLength(4)
})
