import { afterEach, expect, test, vi } from 'vitest'
import { createLab } from '../../../services/lab.ts'
import { AMIR, ELHAM } from '../../../services/testing/people.ts'

let lab: ReturnType<typeof createLab>

afterEach(() => {
  lab.close()
  expect(lab.complaints).toEqual([])
})

type Step = 'GET' | 'subscribe' | 'PUT' | 'logout'

/** A page in a browser that allows notifications; one of its steps can be held up. */
async function openPage(slowStep?: Step) {
  lab = createLab()
  const reached = Promise.withResolvers<void>()
  const goesOn = Promise.withResolvers<void>()
  const steps: string[] = []
  async function pass(step: string) {
    steps.push(step)
    if (step !== slowStep || steps.indexOf(step) < steps.length - 1) return
    reached.resolve()
    await goesOn.promise
  }

  const live = new Set<{ endpoint: string }>()
  const pushManager = {
    getSubscription: async () => [...live][0] ?? null,
    async subscribe() {
      const endpoint = `https://push.example/${steps.length}`
      await pass('subscribe')
      const subscription = {
        endpoint,
        toJSON: () => ({ endpoint, keys: { p256dh: 'key', auth: 'secret' } }),
        unsubscribe: async (): Promise<boolean> => live.delete(subscription),
      }
      live.add(subscription)
      return subscription
    },
  }
  const stored = new Map<string, string>()
  vi.resetModules()
  vi.stubGlobal('__QUOREL__', lab.config)
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: stored.set.bind(stored),
    removeItem: stored.delete.bind(stored),
  })
  vi.stubGlobal('PushManager', {})
  vi.stubGlobal('Notification', { permission: 'granted' })
  vi.stubGlobal('navigator', { serviceWorker: { getRegistration: async () => ({ pushManager }) } })
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    await pass(url.endsWith('/logout') ? 'logout' : (init.method ?? 'GET'))
    return lab.fetch(url, init)
  })
  const { session } = await import('../session/page-session.ts')
  const { signOutRegistry } = await import('../session/on-sign-out.ts')
  const { refreshIfGranted } = await import('./use-web-push.ts')
  return {
    refreshIfGranted,
    signIn(phone: string, persona?: 'practitioner') {
      const tokens = lab.driver.signIn(phone, persona)
      return session.applyLoginSession({
        accessToken: tokens.access_token,
        refreshToken: tokens.refresh_token,
      })
    },
    signOut: () => session.logout(),
    hearOfSignOutElsewhere: () => signOutRegistry.runNow('stores'),
    reached: reached.promise,
    goOn: goesOn.resolve,
    endpoints: () => [...live].map(({ endpoint }) => endpoint),
    registrations: () => steps.filter((step) => step === 'PUT').length,
  }
}

test('a browser is registered once for each persona and each sign-in', async () => {
  const page = await openPage()
  const afterSignIn = async (persona?: 'practitioner') => {
    await page.signIn(ELHAM, persona)
    await Promise.all([page.refreshIfGranted(), page.refreshIfGranted()])
    return page.registrations()
  }
  lab.driver.fault({ method: 'PUT', path: '/v1/subscriptions', answer: { status: 500 } })
  expect(await afterSignIn()).toBe(2)
  expect(await afterSignIn()).toBe(2)
  expect(await afterSignIn('practitioner')).toBe(3)
  await page.signOut()
  expect([page.endpoints(), lab.driver.pushSubscriptions(ELHAM)]).toEqual([[], []])
  expect(await afterSignIn('practitioner')).toBe(4)
  page.hearOfSignOutElsewhere()
  expect(await afterSignIn('practitioner')).toBe(5)
})

test.each<Step>(['GET', 'subscribe', 'PUT'])(
  'a sign-out during "%s" leaves nothing registered, and the next person is',
  async (step) => {
    const page = await openPage(step)
    await page.signIn(ELHAM)
    const first = page.refreshIfGranted()
    await page.reached
    await page.signOut()
    await page.signIn(AMIR)
    const second = page.refreshIfGranted()
    page.goOn()
    expect(await first).toBe(false)
    expect([page.endpoints(), lab.driver.pushSubscriptions(ELHAM)]).toEqual([[], []])
    expect(await second).toBe(true)
    expect(lab.driver.pushSubscriptions(AMIR)).toEqual(page.endpoints())
  },
)

test('a sign-out that the service does not hear of ends the messages in the browser', async () => {
  const page = await openPage()
  await page.signIn(ELHAM)
  expect(await page.refreshIfGranted()).toBe(true)
  lab.driver.fault({ method: 'DELETE', path: '/v1/subscriptions', lose: 'request' })
  await page.signOut()
  expect([page.endpoints(), lab.driver.pushSubscriptions(ELHAM)]).toEqual([
    [],
    [expect.any(String)],
  ])
})

test('nothing is registered while the sign-out is still on its way', async () => {
  const page = await openPage('logout')
  await page.signIn(ELHAM)
  const signingOut = page.signOut()
  await page.reached
  expect(await page.refreshIfGranted()).toBe(false)
  page.goOn()
  await signingOut
  expect([page.endpoints(), lab.driver.pushSubscriptions(ELHAM)]).toEqual([[], []])
})

test.each([
  ['wrong_deployment', [[expect.stringMatching(/^\[push\] web push registration refused.*"ir"/)]]],
  ['anything_else', []],
])(
  'a refusal as %s ends quietly, with a hint only for the wrong stack',
  async (error, warnings) => {
    const page = await openPage()
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
    await page.signIn(ELHAM)
    lab.driver.fault({ path: '/v1/subscriptions', answer: { status: 400, body: { error } } })
    expect(await page.refreshIfGranted()).toBe(false)
    expect(warn.mock.calls).toEqual(warnings)
    warn.mockRestore()
  },
)
