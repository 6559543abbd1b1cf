import { beforeEach, expect, test, vi } from 'vitest'

const media = Object.assign(new EventTarget(), { matches: false })

/** A page of its own each time. */
async function openPage(device: Partial<Navigator> = {}) {
  vi.resetModules()
  const page = new EventTarget()
  vi.stubGlobal('window', page)
  vi.stubGlobal('matchMedia', () => media)
  vi.stubGlobal('navigator', { userAgent: 'Chrome', platform: 'Linux', ...device })
  const tracking = await import('./install-tracking.ts')
  tracking.startInstallTracking()
  tracking.startInstallTracking()
  return { page, ...tracking }
}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const stored = new Map<string, string>()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
  })
})

test('the browser lets the page ask once', async () => {
  const { page, installState, promptInstall } = await openPage()
  const offer = Object.assign(new Event('beforeinstallprompt', { cancelable: true }), {
    prompt: vi.fn(),
    userChoice: Promise.resolve({ outcome: 'dismissed' }),
  })
  page.dispatchEvent(offer)
  expect(offer.defaultPrevented, 'the browser shows nothing of its own').toBe(true)
  expect(installState().canPrompt).toBe(true)
  const answers = await Promise.all([promptInstall(), promptInstall()])
  expect(answers, 'a double tap').toEqual(['dismissed', 'unavailable'])
  expect(installState().canPrompt).toBe(false)
  expect(offer.prompt).toHaveBeenCalledTimes(1)

  page.dispatchEvent(new Event('appinstalled'))
  expect(installState().justInstalled).toBe(true)
})

test.each([
  ['iPhone', { userAgent: 'Mozilla (iPhone; CPU)' }, true],
  ['iPad', { platform: 'MacIntel', maxTouchPoints: 5 }, true],
  ['Mac', { platform: 'MacIntel', maxTouchPoints: 0 }, false],
])('%s', async (_device, device, isIos) => {
  expect((await openPage(device)).installState().isIos).toBe(isIos)
})

test('whoever says "not now" is left alone for 30 days', async () => {
  const { installDismissedRecently, rememberInstallDismissed } = await openPage()
  expect(installDismissedRecently()).toBe(false)
  rememberInstallDismissed()
  vi.advanceTimersByTime(30 * 24 * 60 * 60 * 1000 - 1)
  expect(installDismissedRecently()).toBe(true)
  vi.advanceTimersByTime(1)
  expect(installDismissedRecently()).toBe(false)
})
