/*
 * Tests how streams are recognised and how `attachHls` reports trouble, without loading the real
 * library. `createLibrary` supplies a fake whose spies and error listener the tests can reach;
 * each test attaches it, waits with `settle` for the loading promise, and then looks at what was
 * called.
 */
import { expect, test, vi } from 'vitest'
import { attachHls, type HlsLibrary, isHlsSource } from './hls.ts'

// Upper case is accepted in the ending and the type. The last row has the ending in its query
// only, which is cut off before the comparison.
test.each([
  ['https://v.example/LIVE.M3U8?signature=a.b#t', undefined, undefined, true],
  ['https://v.example/1', 'Application/X-mpegURL', undefined, true],
  ['https://v.example/1', undefined, 'lesson.m3u8', true],
  ['https://v.example/1.mp4?next=/a.m3u8', 'video/mp4', 'lesson.mp4', false],
])('%s (%s, %s) is a stream: %s', (address, mime, name, isStream) => {
  expect(isHlsSource(address, mime, name)).toBe(isStream)
})

function createLibrary(isSupported: boolean) {
  // Does nothing until `on` replaces it with the listener that `attachHls` registers.
  let onError = (_event: string, _detail: { fatal: boolean }) => {}
  const stream = {
    on: (_event: string, listener: typeof onError) => {
      onError = listener
    },
    loadSource: vi.fn(),
    attachMedia: vi.fn(),
    destroy: vi.fn(),
  }
  // `attachHls` makes its own instance, so the constructor copies the shared spies onto it; calls
  // then show up on `stream`.
  class Library {
    static Events = { ERROR: 'hlsError' }
    static isSupported = () => isSupported
    constructor() {
      Object.assign(this, stream)
    }
  }
  return {
    Library: Library as unknown as HlsLibrary,
    stream,
    fail: (fatal: boolean) => onError('hlsError', { fatal }),
  }
}

/**
 * An empty object will do, as `attachHls` merely hands the element on.
 */
const video = {} as HTMLVideoElement
/**
 * `setImmediate` runs after the pending promise callbacks, so both `then` and `catch` of the
 * loading are over.
 */
const settle = () => new Promise((resolve) => setImmediate(resolve))
const listener = () => ({ onError: vi.fn(), onUnsupported: vi.fn() })

test('only what the library cannot mend counts as an error', async () => {
  const { Library, stream, fail } = createLibrary(true)
  const heard = listener()
  const detach = attachHls(video, 'live.m3u8', heard, async () => Library)
  await settle()
  expect(stream.attachMedia).toHaveBeenCalledWith(video)
  fail(false)
  expect(heard.onError).not.toHaveBeenCalled()
  fail(true)
  expect(heard.onError).toHaveBeenCalledOnce()
  detach()
  expect(stream.destroy).toHaveBeenCalledOnce()
})

test('a device without support, and a library that does not come, are told apart from errors', async () => {
  const { Library } = createLibrary(false)
  // The first loader delivers a library that says no, the second rejects; both must end in
  // `onUnsupported`.
  for (const load of [async () => Library, () => Promise.reject(new Error('offline'))]) {
    const heard = listener()
    attachHls(video, 'live.m3u8', heard, load)
    await settle()
    expect(heard.onUnsupported).toHaveBeenCalledOnce()
    expect(heard.onError).not.toHaveBeenCalled()
  }
})

test('a library that comes too late starts nothing', async () => {
  const { Library, stream } = createLibrary(true)
  // The second pair of brackets detaches at once, before the loading promise can call `start`.
  attachHls(video, 'live.m3u8', listener(), async () => Library)()
  await settle()
  expect(stream.loadSource).not.toHaveBeenCalled()
})
