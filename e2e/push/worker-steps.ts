import type { Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { expect } from '../shared/fixtures.ts'

export async function workerInCharge(page: Page): Promise<void> {
  await expect
    .poll(() => page.evaluate(() => navigator.serviceWorker.controller?.state))
    .toBe('activated')
}

/** No push service can be reached from a test: the browser's subscription is made up in its place. */
export function withPushService(page: Page) {
  return page.addInitScript(() => {
    const KEY = 'endpoint of the test'
    const current = async () => {
      const endpoint = localStorage.getItem(KEY)
      const toJSON = () => ({ endpoint, keys: { p256dh: 'key', auth: 'secret' } })
      return endpoint && { endpoint, toJSON, unsubscribe: () => localStorage.removeItem(KEY) }
    }
    Object.assign(globalThis.PushManager?.prototype ?? {}, {
      getSubscription: async () => (await current()) || null,
      async subscribe({ applicationServerKey }: { applicationServerKey: BufferSource }) {
        const curve = { name: 'ECDSA', namedCurve: 'P-256' }
        await crypto.subtle.importKey('raw', applicationServerKey, curve, true, [])
        localStorage.setItem(KEY, `https://push.example/${crypto.randomUUID()}`)
        return current()
      },
    })
  })
}

/** The device around a page that has registered for this person's pushes. */
export async function deviceOf(page: Page, lab: Lab, phone: string) {
  await workerInCharge(page)
  await expect.poll(() => lab.driver.pushSubscriptions(phone)).toHaveLength(1)
  const [subscription = ''] = lab.driver.pushSubscriptions(phone)
  const { origin } = new URL(page.url())
  const context = page.context()
  const worker = context.serviceWorkers()[0] ?? (await context.waitForEvent('serviceworker'))

  // Chromium forgets a notification that is asked for while it is being shown.
  await worker.evaluate(`self.handled = 0
    PushEvent.prototype.waitUntil = function (work) {
      ExtendableEvent.prototype.waitUntil.call(this, work.then(() => handled++))
    }`)
  let delivered = 0

  // On a page of its own, which stays when the app is closed.
  const protocol = await context.newCDPSession(await context.newPage())
  const found = Promise.withResolvers<string>()
  protocol.on('ServiceWorker.workerRegistrationUpdated', ({ registrations: [first] }) => {
    if (first) found.resolve(first.registrationId)
  })
  await protocol.send('ServiceWorker.enable')
  const registrationId = await found.promise
  await page.bringToFront()

  return {
    /** Hands the worker what the services have sent, and waits until it is done with it. */
    async deliver(): Promise<void> {
      for (const push of lab.driver.takePushes(subscription)) {
        const data = JSON.stringify(push)
        await protocol.send('ServiceWorker.deliverPushMessage', { origin, registrationId, data })
        await expect.poll(() => worker.evaluate('handled')).toBe(++delivered)
      }
    },
    notifications: () =>
      worker.evaluate<string[]>(
        'registration.getNotifications().then((all) => all.map((one) => one.title + ": " + one.body))',
      ),
    /** Only a person's tap may focus or open a window; all else happens as after a real one. */
    tap: () =>
      worker.evaluate(`registration.getNotifications().then(([notification]) => new Promise((done) => {
        const event = new NotificationEvent('notificationclick', { notification })
        dispatchEvent(Object.assign(event, { waitUntil: done }))
      }))`),
  }
}
