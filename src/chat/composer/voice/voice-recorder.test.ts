import { describe, expect, it } from 'vitest'
import { createFakeClock } from '../../../../services/testing/fake-clock.ts'
import type { SoundRecorder } from './microphone.ts'
import { createVoiceRecorder, microphoneNotice, type VoiceNote } from './voice-recorder.ts'

/** A device whose microphone opens when the test says so. */
function recorderUnderTest() {
  const clock = createFakeClock()
  const told: string[] = []
  const held: VoiceNote[] = []
  const device = {
    knows: ['audio/mp4;codecs=mp4a.40.2', 'audio/ogg'],
    isNew: false,
    openMicrophones: 0,
    answers: [] as { allow(): void; refuse(name: string): void }[],
    recorder: null as SoundRecorder | null,
    /** What a recorder does by itself when its microphone goes. */
    endByItself() {
      if (!this.recorder || this.recorder.state === 'inactive') return
      Object.assign(this.recorder, { state: 'inactive' })
      const { onstop } = this.recorder
      clock.setTimeout(() => onstop?.call({} as MediaRecorder, new Event('stop')), 0)
    },
    /** What a recorder does when its encoder fails. */
    fail() {
      const failed = this.recorder
      this.endByItself()
      const event = Object.assign(new Event('error'), {
        error: new DOMException('', 'EncodingError'),
      })
      failed?.onerror?.call({} as MediaRecorder, event as ErrorEvent)
    },
    speak(words: string) {
      const piece = { data: new Blob([words]) } as BlobEvent
      this.recorder?.ondataavailable?.call({} as MediaRecorder, piece)
    },
  }
  const openStream = () => {
    device.openMicrophones++
    let isOpen = true
    const stop = () => {
      if (isOpen) device.openMicrophones--
      isOpen = false
    }
    return { getTracks: () => [{ stop }] } as unknown as MediaStream
  }
  const recorder = createVoiceRecorder({
    clock,
    tell: (notice) => told.push(notice),
    hold: (note) => held.push(note),
    microphone: {
      canRecord: (mimeType) => device.knows.includes(mimeType),
      needsExplaining: async () => device.isNew,
      rememberExplained: () => {
        device.isNew = false
      },
      open: () =>
        new Promise((resolve, reject) => {
          device.answers.push({
            allow: () => resolve(openStream()),
            refuse: (name) => reject(Object.assign(new Error(), { name })),
          })
        }),
      record() {
        device.recorder = {
          state: 'recording',
          start() {},
          stop: () => device.endByItself(),
          ondataavailable: null,
          onstop: null,
          onerror: null,
        }
        return device.recorder
      },
    },
  })
  async function record(longestMs?: number) {
    void recorder.start(longestMs)
    await clock.settle()
    device.answers.pop()?.allow()
    await clock.settle()
  }
  return { clock, device, recorder, record, told, held }
}

describe('a recording', () => {
  it('is held with its sound and its length', async () => {
    const { clock, device, recorder, record, held } = recorderUnderTest()
    await record()
    device.speak('hello ')
    await clock.advance(65_400)
    recorder.finish()
    device.speak('there')
    await clock.advance(1)
    expect(recorder.state().startedAt).toBeNull()
    const file = { type: 'audio/mp4;codecs=mp4a.40.2' }
    expect(held).toMatchObject([{ durationMs: 65_400, file }])
    expect(held[0]?.file.name).toMatch(/^voice-\d{13}\.m4a$/)
    expect(await held[0]?.file.text()).toBe('hello there')
    expect(device.openMicrophones).toBe(0)
  })

  it.each([
    ['a new iPhone', ['audio/webm;codecs=opus', 'audio/mp4;codecs=mp4a.40.2', 'audio/mp4'], 'm4a'],
    ['Firefox', ['audio/webm;codecs=opus', 'audio/webm', 'audio/ogg;codecs=opus'], 'ogg'],
    ['a Chromium without AAC', ['audio/webm;codecs=opus', 'audio/webm', 'audio/mp4'], 'webm'],
  ])('of %s can be heard in other browsers', async (_, knows, extension) => {
    const { clock, device, recorder, record, held } = recorderUnderTest()
    device.knows = knows
    await record()
    device.speak('a')
    recorder.finish()
    await clock.advance(1)
    expect(held[0]?.file.name.split('.')[1]).toBe(extension)
  })

  it('is at least a tenth of a second long', async () => {
    const { clock, device, recorder, record, held } = recorderUnderTest()
    await record()
    device.speak('a')
    recorder.finish()
    await clock.advance(1)
    expect(held[0]?.durationMs).toBe(100)
  })

  it('ends at the limit, and says so', async () => {
    const { clock, device, record, told, held } = recorderUnderTest()
    await record(300_000)
    device.speak('a')
    await clock.advance(299_999)
    expect(held).toEqual([])
    await clock.advance(2)
    expect(held[0]?.durationMs).toBe(300_000)
    expect(told).toEqual(['toastVoiceLimit'])
  })

  it('is kept when the device ends it, even if the stop button comes first', async () => {
    for (const isStopPressed of [false, true]) {
      const { clock, device, recorder, record, told, held } = recorderUnderTest()
      await record()
      device.speak('a')
      device.endByItself()
      if (isStopPressed) recorder.finish()
      await clock.advance(1)
      expect(await held[0]?.file.text()).toBe('a')
      expect(told).toEqual([])
    }
  })

  it('leaves the one before alone when it is cancelled', async () => {
    const { clock, device, recorder, record, held } = recorderUnderTest()
    await record()
    device.speak('first')
    recorder.finish()
    await clock.advance(1)
    await record()
    device.speak('second')
    recorder.cancel()
    await clock.advance(10_000)
    expect(recorder.state().startedAt).toBeNull()
    expect(await Promise.all(held.map(({ file }) => file.text()))).toEqual(['first'])
    expect(device.openMicrophones).toBe(0)
  })

  it('goes on in another format when the encoder refuses the first', async () => {
    const { clock, device, recorder, record, told, held } = recorderUnderTest()
    await record(300_000)
    device.fail()
    await clock.advance(1000)
    device.speak('a')
    await clock.advance(1000)
    recorder.finish()
    await clock.advance(300_000)
    expect(held).toMatchObject([{ durationMs: 2000, file: { type: 'audio/ogg' } }])
    expect([recorder.state().startedAt, device.openMicrophones, told]).toEqual([null, 0, []])
  })

  it('that fails is kept as far as it came, and says so', async () => {
    const { clock, device, recorder, record, told, held } = recorderUnderTest()
    await record()
    device.speak('a')
    device.fail()
    await clock.advance(1)
    expect(await held[0]?.file.text()).toBe('a')
    expect([recorder.state().startedAt, device.openMicrophones]).toEqual([null, 0])
    expect(told).toEqual(['toastMicError'])
  })

  it('that no format can hold ends', async () => {
    const { clock, device, recorder, record, told, held } = recorderUnderTest()
    await record()
    device.fail()
    device.fail()
    await clock.advance(1)
    expect([recorder.state().startedAt, device.openMicrophones, held]).toEqual([null, 0, []])
    expect(told).toEqual(['toastMicError'])
  })

  it('that holds no sound is no success', async () => {
    const { clock, recorder, record, told, held } = recorderUnderTest()
    await record()
    recorder.finish()
    await clock.advance(1)
    expect([recorder.state().startedAt, held]).toEqual([null, []])
    expect(told).toEqual(['toastMicError'])
  })
})

describe('the microphone', () => {
  it('is explained once, before the browser asks', async () => {
    const { clock, device, recorder, record } = recorderUnderTest()
    device.isNew = true
    await record()
    expect(recorder.state()).toMatchObject({ isExplaining: true, startedAt: null })
    recorder.declineExplanation()
    await record()
    expect(recorder.state().isExplaining).toBe(true)
    void recorder.acceptExplanation()
    device.answers.pop()?.allow()
    await clock.settle()
    expect(recorder.state()).toMatchObject({ isExplaining: false, startedAt: clock.now() })
  })

  it('is closed again when it opens for a composer that has gone', async () => {
    const { clock, device, recorder } = recorderUnderTest()
    void recorder.start()
    void recorder.start()
    await clock.settle()
    expect(device.answers).toHaveLength(1)
    recorder.cancel()
    device.answers[0]?.allow()
    await clock.settle()
    expect(device.openMicrophones).toBe(0)
    expect(recorder.state().startedAt).toBeNull()
  })

  it('can be refused, and asked for again', async () => {
    const { clock, device, recorder, record, told } = recorderUnderTest()
    void recorder.start()
    await clock.settle()
    device.answers.pop()?.refuse('NotAllowedError')
    await clock.settle()
    expect(told).toEqual(['micDenied'])
    await record()
    expect(recorder.state().startedAt).not.toBeNull()
  })

  it('is left alone where nothing can be recorded', async () => {
    const { device, record, told } = recorderUnderTest()
    device.knows = []
    await record()
    expect(told).toEqual(['toastVoiceNotSupported'])
    expect(device.openMicrophones).toBe(0)
  })

  it.each([
    ['SecurityError', 'micDenied'],
    ['NotReadableError', 'micUnavailable'],
    ['TypeError', 'toastMicError'],
  ])('%s is told as %s', (name, notice) => {
    expect(microphoneNotice({ name })).toBe(notice)
  })
})
