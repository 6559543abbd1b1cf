import { expect, test, vi } from 'vitest'
import { BUILD_CHECK_INTERVAL_MS } from '#core/page/build-freshness.ts'
import { sha256Of } from '../../services/testing/fake-shell.ts'
import { installLiveUpdate } from './live-update.ts'
import { after, inShell, settled } from './testing/in-shell.ts'

const FOLDER = 'https://app.quorel.example/android/direct'
const RUNNING = 'aaaaaaaaaa-1'
const NEWER = { version: 'bbbbbbbbbb-2', sha256: sha256Of('the client'), minShell: 27 }

function start(changes: object = {}, { shellCode = 27, archive = 'the client' } = {}) {
  const { phone, emit } = inShell()
  const manifest = { ...NEWER, ...changes }
  phone.answers.current = () => ({ version: RUNNING, shellCode })
  phone.files.set(`${FOLDER}/bundle.json`, JSON.stringify(manifest))
  phone.files.set(`${FOLDER}/bundles/${manifest.version}.zip`, archive)
  const notices = { onReady: vi.fn(), onNeedsAppUpdate: vi.fn() }
  installLiveUpdate(notices)
  return { phone, emit, ...notices }
}

test.each([
  ['another revision', {}, 1],
  ['a digest in capitals', { sha256: NEWER.sha256.toUpperCase() }, 1],
  ['the lowest shell as a text', { minShell: '27' }, 1],
  ['a name without a revision', { version: 'aaaaaaaaaa.1' }, 1],
  ['the same revision, built again', { version: 'aaaaaaaaaa-2' }, 0],
  ['the same revision, shortened', { version: 'AAAAAAA' }, 0],
  ['no digest', { sha256: undefined }, 0],
  ['a digest of 63 digits', { sha256: NEWER.sha256.slice(1) }, 0],
  ['a path for a version', { version: '../x' }, 0],
  ['no lowest shell', { minShell: undefined }, 0],
  ['an empty lowest shell', { minShell: '' }, 0],
])('a manifest with %s', async (_, changes, times) => {
  const { phone } = start(changes)
  await settled()
  expect(phone.asked('download')).toHaveLength(times)
  expect(phone.asked('apply')).toHaveLength(times)
})

test('an archive that fails its digest is never applied; the right one is, once', async () => {
  const { phone, onReady } = start({}, { archive: 'something else' })
  await vi.advanceTimersByTimeAsync(BUILD_CHECK_INTERVAL_MS)
  expect(phone.asked('download')).toHaveLength(2)
  expect(phone.asked('apply')).toEqual([])
  expect(onReady).not.toHaveBeenCalled()

  phone.files.set(`${FOLDER}/bundles/${NEWER.version}.zip`, 'the client')
  await vi.advanceTimersByTimeAsync(3 * BUILD_CHECK_INTERVAL_MS)
  expect(phone.asked('apply')).toEqual([{ version: NEWER.version, now: false }])
  expect(onReady).toHaveBeenCalledOnce()
})

test('an update that is refused rests longer each time, however often somebody returns', async () => {
  const { phone, emit } = start({}, { archive: 'something else' })
  const HOUR = 60 * 60_000
  const downloadsIn = async (duration: number) => {
    const before = phone.asked('download').length
    for (let passed = 0; passed < duration; passed += 10_000) {
      emit('resume')
      await vi.advanceTimersByTimeAsync(10_000)
    }
    return phone.asked('download').length - before
  }
  const first = await downloadsIn(HOUR)
  expect(first).toBeLessThanOrEqual(5)
  expect(await downloadsIn(HOUR)).toBeLessThan(first)
  vi.setSystemTime(Date.now() - 24 * HOUR)
  expect(await downloadsIn(10_000), 'after the clock was set back').toBe(1)

  phone.files.set(`${FOLDER}/bundle.json`, JSON.stringify({ ...NEWER, version: 'cccccccccc-3' }))
  expect(await downloadsIn(10_000)).toBe(1)
})

test('a client that needs a newer app is announced once, and not downloaded', async () => {
  const { phone, onNeedsAppUpdate } = start({ minShell: 28 })
  await vi.advanceTimersByTimeAsync(2 * BUILD_CHECK_INTERVAL_MS)
  expect(onNeedsAppUpdate.mock.calls).toEqual([
    ['https://app.quorel.example/android/quorel-family.apk'],
  ])
  expect(phone.asked('download')).toEqual([])
})

test('an app that does not know its version downloads, and a return meanwhile joins in', async () => {
  const { phone, emit, onReady } = start({ minShell: 28 }, { shellCode: 0 })
  phone.answers.download = () => after(5000)
  await settled()
  emit('resume')
  await vi.advanceTimersByTimeAsync(5000)
  expect(phone.asked('httpGet')).toHaveLength(1)
  expect(onReady).toHaveBeenCalledOnce()
})
