/*
 * Tests the voice player against a fake library, so no sound is decoded and each test decides when
 * the waveform is ready, moves on or fails. showNote sets up a player as the component does and
 * returns it with its FakeWaveform; tell then plays the part of the library. The app lock and what
 * is remembered between notes are the real shared modules, so they are put back between or within
 * tests.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { WaveSurferOptions } from 'wavesurfer.js'
import { useAppLockStore } from '#core/lock/app-lock-store.ts'
import { signOutRegistry } from '#core/session/on-sign-out.ts'
import { createVoicePlayer, type Waveform, type WaveformLibrary } from './create-voice-player.ts'
import { knownPeaks, rememberPeaks } from './voice-peaks.ts'

/** A waveform whose events the test tells. */
class FakeWaveform {
  readonly options: WaveSurferOptions
  readonly listeners = new Map<string, (detail?: unknown) => void>()
  /**
   * When set, play rejects with it and tells no 'play', like a browser that refuses.
   */
  refusal: Error | undefined
  /**
   * The event is told before the promise is returned, so a test can check isPlaying right after
   * toggle without waiting.
   */
  play = vi.fn(() => {
    if (this.refusal) return Promise.reject(this.refusal)
    this.tell('play')
    return Promise.resolve()
  })
  pause = vi.fn(() => this.tell('pause'))
  seekTo = vi.fn()
  setPlaybackRate = vi.fn()
  exportPeaks = () => [[0.5]]
  destroy = vi.fn()

  constructor(options: WaveSurferOptions) {
    this.options = options
  }
  /**
   * Keeps one listener per event; a second one for the same event would replace the first.
   */
  on(event: string, listener: (detail?: unknown) => void) {
    this.listeners.set(event, listener)
    return () => {}
  }
  tell(event: string, detail?: unknown) {
    this.listeners.get(event)?.(detail)
  }
}

/**
 * In the order of creation, so the last one belongs to the note shown most recently, and the
 * length tells whether a waveform was built again.
 */
const made: FakeWaveform[] = []
const library: WaveformLibrary = {
  create(options) {
    const waveform = new FakeWaveform(options)
    made.push(waveform)
    return waveform as unknown as Waveform
  },
}
const look = { container: '' }
/**
 * setImmediate comes after the promises that are already waiting, so the library has arrived and
 * the waveform exists afterwards.
 */
const settle = () => new Promise((resolve) => setImmediate(resolve))

/**
 * The address goes in before show, and the waveform can be picked up only after settling, because
 * the library comes through a promise.
 */
async function showNote(address: string) {
  const player = createVoicePlayer(async () => library)
  player.setAddress(address)
  const leave = player.show(look)
  await settle()
  return { player, leave, waveform: made[made.length - 1] as FakeWaveform }
}

beforeEach(() => {
  made.length = 0
  // Several tests use the same address; what the shared stores remember of it would otherwise
  // decide the next test.
  signOutRegistry.runNow('stores')
  vi.spyOn(console, 'error').mockImplementation(() => {})
})

test('only one voice note plays at a time, and none under the lock', async () => {
  const first = await showNote('https://files.example/1')
  const second = await showNote('https://files.example/2')
  first.player.toggle()
  // The state is expected to hold 3 for 3.1: the position is kept more coarsely than the library
  // tells it.
  first.waveform.tell('timeupdate', 3.1)
  second.player.toggle()
  expect(first.player.state()).toMatchObject({ isPlaying: false, position: 3 })
  expect(second.player.state().isPlaying).toBe(true)
  // The first one frees nothing that is not its own any more.
  first.leave()
  const third = await showNote('https://files.example/3')
  third.player.toggle()
  // The first note left while the second was playing. Had that cleared the record of who plays,
  // the third would not have paused the second.
  expect(second.waveform.pause).toHaveBeenCalledOnce()
  useAppLockStore.setState({ locked: true })
  expect(third.player.state().isPlaying).toBe(false)
  // Under the lock the request is dropped, not kept waiting, so isStarting is false as well.
  second.player.startItself()
  expect(second.player.state()).toMatchObject({ isStarting: false, isPlaying: false })
  useAppLockStore.setState({ locked: false })
})

test('a note that was asked for early plays as soon as it can', async () => {
  const { player, waveform } = await showNote('https://files.example/1')
  // Only the first play hangs and tells nothing. The 'ready' below makes the player try again, and
  // that call gets the usual fake, which succeeds.
  waveform.play.mockImplementationOnce(() => new Promise(() => {}))
  player.toggle()
  expect(player.state()).toMatchObject({ isStarting: true, isPlaying: false })
  waveform.tell('ready', 10)
  expect(player.state()).toMatchObject({ isStarting: false, isPlaying: true })
})

test('a note begins by itself only once, however often it is scrolled back', async () => {
  const first = await showNote('https://files.example/1?signature=a')
  first.player.startItself()
  expect(first.player.state().isPlaying).toBe(true)
  first.leave()
  // Another signature and a new player, yet the same file, so it counts as having begun already.
  const again = await showNote('https://files.example/1?signature=b')
  again.player.startItself()
  expect(again.player.state()).toMatchObject({ isStarting: false, isPlaying: false })
})

test('a browser that wants a press first is no failure', async () => {
  const { player, waveform } = await showNote('https://files.example/1')
  // Browsers reject play with this name when sound needs a press first; the note must then stay
  // ready to be pressed.
  waveform.refusal = Object.assign(new Error(), { name: 'NotAllowedError' })
  player.startItself()
  await settle()
  expect(player.state()).toMatchObject({ isStarting: false, isPlaying: false, hasFailed: false })
})

test('the same file is decoded once, whatever its signature', async () => {
  const first = await showNote('https://files.example/1?signature=a')
  // Decoding makes the player keep the peaks and the length, so the second waveform is created
  // with both and has nothing to load.
  first.waveform.tell('decode', 10)
  const second = await showNote('https://files.example/1?signature=b')
  expect(second.waveform.options).toMatchObject({ peaks: [[0.5]], duration: 10 })
  expect(second.player.state()).toMatchObject({ isLoading: false, length: 10 })
})

test('the note remembered first is forgotten first', () => {
  // This makes 151 notes, one more than are kept, so exactly note-0 has to go.
  for (let note = 0; note <= 150; note++) rememberPeaks(`note-${note}`, { peaks: [], duration: 1 })
  expect(knownPeaks('note-0')).toBeUndefined()
  expect(knownPeaks('note-1')).toBeDefined()
  expect(knownPeaks('note-150')).toBeDefined()
})

test('a signed address that ends in the middle is replaced, and the note goes on', async () => {
  const { player, waveform } = await showNote('https://files.example/1?signature=a')
  player.toggle()
  waveform.tell('timeupdate', 5)
  player.setAddress('https://files.example/1?signature=b')
  // A new address alone leaves the running waveform in place; it is used only once the old one
  // fails.
  expect(made).toHaveLength(1)

  waveform.tell('error', new Error('403'))
  await settle()
  const next = made[1] as FakeWaveform
  expect(next.options.url).toBe('https://files.example/1?signature=b')
  next.tell('ready', 10)
  // The note stood at 5 of 10 seconds, and seekTo takes a ratio, hence 0.5.
  expect(next.seekTo).toHaveBeenCalledWith(0.5)
  expect(player.state()).toMatchObject({ isPlaying: true, hasFailed: false })

  // No newer address has come since, so this second error is final, and the waveform is destroyed.
  next.tell('error', new Error('403'))
  expect(player.state()).toMatchObject({ isPlaying: false, hasFailed: true })
  expect(next.destroy).toHaveBeenCalled()
})

test('leaving before the library has come leaves nothing behind', async () => {
  let arrive = (_: WaveformLibrary) => {}
  const player = createVoicePlayer(() => new Promise((resolve) => (arrive = resolve)))
  player.setAddress('https://files.example/1')
  // The returned cleanup is called at once, while the library is still on its way.
  player.show(look)()
  arrive(library)
  await settle()
  expect(made).toHaveLength(0)
  expect(player.state().hasFailed).toBe(false)
})
