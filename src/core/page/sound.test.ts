import { expect, it } from 'vitest'
import { createFakeClock } from '../../../services/testing/fake-clock.ts'
import { createPageSound } from './sound.ts'

/** A context as Safari's engine has it: the first time, it runs only where it is resumed within a touch. */
function guardedAudio() {
  const waiting: (() => void)[] = []
  const audio = {
    state: 'suspended',
    isTouched: false,
    hasRun: false,
    tones: [] as { onended?(): void; stop(): void }[],
    destination: {},
    resume(): Promise<void> {
      if (!audio.isTouched && !audio.hasRun) return new Promise((resolve) => waiting.push(resolve))
      return Promise.resolve().then(() => {
        audio.state = 'running'
        audio.hasRun = true
        for (const resolve of waiting.splice(0)) resolve()
      })
    },
    async suspend(): Promise<void> {
      audio.state = 'suspended'
    },
    createGain: () => ({ gain: {}, connect() {} }),
    createOscillator() {
      const tone = { connect: (next: unknown) => next, start() {}, stop() {} }
      audio.tones.push(tone)
      return tone
    },
  }
  const clock = createFakeClock()
  const sound = createPageSound(clock, () => audio as unknown as AudioContext, true)
  async function touch(): Promise<void> {
    audio.isTouched = true
    sound.touched()
    audio.isTouched = false
    await clock.advance(0)
  }
  const play = async () => {
    void sound.play((context) => context.createOscillator())
    await clock.advance(1000)
  }
  return { audio, sound, touch, play, advance: clock.advance }
}

it('never makes up for a sound that was refused, and is open to all after one touch', async () => {
  const { audio, touch, play } = guardedAudio()
  await play()
  await play()
  await touch()
  expect(audio.tones).toHaveLength(0)
  expect(audio.state, 'silence costs nothing').toBe('suspended')

  await play()
  expect(audio.tones).toHaveLength(1)
})

it('sleeps only once the last sound of all has ended', async () => {
  const { audio, sound, touch, play } = guardedAudio()
  await touch()
  await play()
  await play()
  audio.tones[0]?.onended?.()
  expect(audio.state).toBe('running')
  const close = sound.keepOpen()
  audio.tones[1]?.onended?.()
  expect(audio.state).toBe('running')

  // A phone call has silenced the page, and its own end did not bring the sound back.
  audio.state = 'interrupted'
  await touch()
  expect(audio.state).toBe('running')
  close()
  expect(audio.state).toBe('suspended')
})
