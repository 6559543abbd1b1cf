/*
 * Tests the stream manager together with the real explainer store, over fake devices, permissions
 * and storage, and then the wording of capture and screen sharing failures. A capture that needs
 * explaining stops at the store's pending question, so a test starts it without awaiting, waits
 * for the question, settles it and only then awaits the capture. Storage, permissions and the
 * manager are new for each test, but the store is shared by the whole file, so no test may leave a
 * question open.
 */
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { setLanguage } from '#core/language/language.ts'
import { createFakeDevices, FakeStream } from '../testing/fake-media.ts'
import { classifyMediaError } from './errors.ts'
import { ensureMediaExplained, useMediaExplainerStore } from './explainer.ts'
import { MediaStreamManager } from './manager.ts'
import { getScreenShareSupport, startScreenCapture } from './screen.ts'

const explainer = useMediaExplainerStore.getState
/**
 * The permissions are queried asynchronously before the question is set, so this polls until there
 * is one and gives its kinds.
 */
const asked = () => vi.waitUntil(() => explainer().pending?.kinds, { interval: 1 })

/**
 * The stubbed query reads this variable when it is called, so a test can assign other states after
 * the setup has run.
 */
let states: Record<string, string>
let devices: ReturnType<typeof createFakeDevices>
let manager: MediaStreamManager

// The expected messages below are pieces of the English texts.
beforeAll(() => setLanguage('en', { store: false }))

beforeEach(() => {
  const stored = new Map<string, string>()
  states = { microphone: 'granted', camera: 'granted' }
  // The manager builds each clone with the global constructor, so the fake has to stand there too.
  vi.stubGlobal('MediaStream', FakeStream)
  vi.stubGlobal('localStorage', {
    getItem: stored.get.bind(stored),
    setItem: stored.set.bind(stored),
  })
  vi.stubGlobal('navigator', {
    permissions: { query: async ({ name }: { name: string }) => ({ state: states[name] }) },
  })
  devices = createFakeDevices()
  manager = new MediaStreamManager({
    getUserMedia: devices.getUserMedia,
    explain: ensureMediaExplained,
    stopExplaining: () => explainer().settle(false),
  })
})

afterEach(() => void vi.unstubAllGlobals())

it('opens the devices once, gives each only what they asked for, and closes what nobody holds', async () => {
  // The requests take turns: the first opens both devices, and the second only clones the audio of
  // that capture.
  const [both, voice] = await Promise.all([
    manager.getStream(),
    manager.getStream({ video: false }),
  ])
  expect(voice.stream.getTracks().map(({ kind }) => kind)).toEqual(['audio'])
  manager.releaseStream(both.cloneId)
  // One audio track is the capture's own and the other is the voice clone's. The camera closed
  // because no remaining clone holds video.
  expect(devices.live().map(({ kind }) => kind)).toEqual(['audio', 'audio'])
  manager.releaseStream(voice.cloneId)
  expect(devices.live()).toEqual([])
})

describe('the explanation', () => {
  it('is given for what is undecided, until it was accepted once', async () => {
    // Only the camera is asked about: a denied microphone is already decided, and the browser
    // would not prompt for it.
    states = { microphone: 'denied', camera: 'prompt' }
    const refused = manager.getStream()
    expect(await asked()).toEqual(['camera'])
    explainer().settle(false)
    await expect(refused).rejects.toMatchObject({ name: 'NotAllowedError' })
    expect(devices.live()).toEqual([])

    // A refusal leaves no mark, so the same question comes again.
    const accepted = manager.getStream()
    await asked()
    explainer().settle(true)
    await accepted
    // Nobody settles anything here: the accepted camera is marked and the microphone is denied, so
    // a new question would leave this waiting.
    expect(await ensureMediaExplained({ mic: true, camera: true })).toBe(true)
  })

  it('is one question for all who ask', async () => {
    const answers = [explainer().request(['mic']), explainer().request(['camera', 'mic'])]
    // The second request joins the first: mic, then camera and mic, without the duplicate.
    // Settling the joint question once answers both.
    expect(await asked()).toEqual(['mic', 'camera'])
    explainer().settle(true)
    expect(await Promise.all(answers)).toEqual([true, true])
  })

  it('goes with the session', async () => {
    // A state that is neither granted nor denied counts as undecided, so both kinds need
    // explaining.
    states = {}
    const capture = manager.getStream()
    await asked()
    manager.cleanup()
    // Cleanup also settles the question with no, yet the caller must see an abort and not the
    // NotAllowedError of a dismissed sheet.
    await expect(capture).rejects.toMatchObject({ name: 'AbortError' })
    expect([explainer().pending, devices.live()]).toEqual([null, []])
  })
})

// The platform is "ios" only where a text of its own exists, so the iPad row without one stays
// "all". The name "constructor" must not find what plain objects inherit.
it.each([
  ['TrackStartError', 'iPhone', 'DEVICE_IN_USE', 'ios', 'another app'],
  ['NotAllowedError', 'Linux', 'PERMISSION_DENIED', 'all', 'address bar'],
  ['NotFoundError', 'iPad', 'DEVICE_NOT_FOUND', 'all', 'not found'],
  ['constructor', 'Linux', 'UNKNOWN_ERROR', 'all', 'Unable to access'],
])('explains %s on %s', (name, agent, code, platform, words) => {
  const userMessage = expect.stringContaining(words)
  expect(classifyMediaError({ name }, agent)).toMatchObject({ code, platform, userMessage })
})

it.each([
  ['iPhone Safari', 'on Safari', 'mobile devices'],
  ['iPad', 'on iOS', 'mobile devices'],
  ['Android Chrome Safari', 'on Android', 'mobile devices'],
  ['Linux Chrome Safari', 'is supported', 'was cancelled'],
])('says of sharing on %s what holds there', async (userAgent, support, failure) => {
  // The browser fails in the same way on every row, so the differing messages come from the user
  // agent alone.
  const getDisplayMedia = () => Promise.reject(new DOMException('', 'AbortError'))
  vi.stubGlobal('navigator', { userAgent, mediaDevices: { getDisplayMedia } })
  expect(getScreenShareSupport().message).toContain(support)
  await expect(startScreenCapture()).rejects.toThrow(failure)
})

it('keeps to itself what the browser says of a screen that it cannot capture', async () => {
  const getDisplayMedia = () => Promise.reject(new DOMException('No source', 'NotReadableError'))
  vi.stubGlobal('navigator', { userAgent: 'Linux', mediaDevices: { getDisplayMedia } })
  await expect(startScreenCapture()).rejects.toThrow("can't be shared right now")
})
