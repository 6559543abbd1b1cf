/*
 * Follows a push from the lab's driver through the service worker to where it shows: a system
 * notification, a toast or a ringing call. The browser's subscription is made up before a page
 * loads, and the tests inside the describe block hold the permission from the start. Most of those
 * load the app and then call `deviceOf`, which waits for a controlling worker and exactly one
 * subscription. From then on `sendPush` or a chat message leaves pushes waiting until
 * `device.deliver` hands them to the worker. Since `deliver` returns after the worker has finished
 * with them, a test may read the notifications right away.
 */
import type { Page } from '@playwright/test'
import { ROOMS } from '../../services/rooms/seed/ids.ts'
import { AMIR, ELHAM, MARYAM } from '../../services/testing/people.ts'
import { answer, atPhone, hangUp, keepSummary, ringOf } from '../calls/steps.ts'
import { row } from '../settings/settings-steps.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { composer, openChat } from '../shared/chat-steps.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { jumpTo } from '../shared/jump.ts'
import { setPin } from '../shared/lock-steps.ts'
import { expectAt } from '../shared/sign-in-steps.ts'
import { deviceOf, withPushService } from './worker-steps.ts'

// `deviceOf` waits for a worker that controls the page, so these tests could not go on where
// workers are blocked.
test.use({ serviceWorkers: 'allow' })

// `withPushService` adds an init script, which runs in documents loaded afterwards, so it has to
// stand before a test's first `goto`. Pages from `openDevice` are not touched by this hook.
test.beforeEach(async ({ page }) => {
  await inLanguage(page, 'en')
  await withPushService(page)
})

const banner = (page: Page) => page.getByRole('region', { name: 'Turn on notifications' })
const toasts = (page: Page) => page.locator('[data-sonner-toast]')

/**
 * Takes the port from the page's present address, so the page must already be on the app's server;
 * on about:blank the port would be empty.
 */
const leaveApp = (page: Page) =>
  page.goto(`http://localhost:${new URL(page.url()).port}/offline.html`)

/**
 * Notifications with the same tag replace one another. Tests that need several at once therefore
 * change the tag or leave it out.
 */
const REMINDER = {
  title: 'Nika',
  body: 'Time for her medicine',
  tag: 'dose',
  data: { type: 'medication.reminder_due', url: '/journey' },
}

test('notifications are offered after the installation, and only until they are answered', async ({
  page,
  context,
  lab,
  openDevice,
}) => {
  // The replaced `requestPermission` calls back into the test, which grants the permission to the
  // whole context. The answer is thus a real change in the browser, and holds after a reload too.
  await page.exposeFunction('allow', () => context.grantPermissions(['notifications']))
  await page.addInitScript(`Notification.requestPermission = () => allow().then(() => 'granted')`)
  // So small that its words scroll.
  await page.setViewportSize({ width: 360, height: 640 })
  await signedIn(page, lab, MARYAM)
  await page.goto('/settings')
  await expect(banner(page)).toBeVisible()
  await expectUsableByEverybody(page, '[aria-label="Turn on notifications"]')
  expect(lab.driver.pushSubscriptions(MARYAM)).toEqual([])

  // The made-up event brings up the install suggestion, and the banner gives way to it. Once that
  // is dismissed, a fresh load offers notifications again.
  await page.evaluate(() => dispatchEvent(new Event('beforeinstallprompt')))
  await expect(banner(page)).toBeHidden()
  await page.getByRole('button', { name: 'Dismiss install suggestion' }).click()
  await page.reload()
  await banner(page).getByRole('button', { name: 'Turn on' }).press('Enter')
  await expect(banner(page)).toBeHidden()
  // Read once, without polling: the subscription must have reached the service by the time the
  // banner is gone.
  expect(lab.driver.pushSubscriptions(MARYAM)).toHaveLength(1)

  const other = await openDevice()
  await inLanguage(other, 'en')
  await signedIn(other, lab, AMIR)
  // It would cover the buttons of a page that has some at its foot.
  await other.goto('/settings/delete')
  // The button is awaited first, so that the banner's absence is judged on a drawn page and not on
  // an empty one.
  const keep = other.getByRole('button', { name: 'Keep my account' })
  await expect(keep).toBeVisible()
  await expect(banner(other)).toBeHidden()
  await keep.click()
  await banner(other).getByRole('button', { name: 'Not now' }).click()
  await other.reload()
  await expect(row(other, 'Sign out')).toBeVisible()
  await expect(banner(other)).toBeHidden()
})

test('notifications are offered no longer once another tab or the browser itself was answered', async ({
  page,
  context,
  lab,
}) => {
  await signedIn(page, lab, MARYAM)
  await page.goto('/settings')
  await expect(banner(page)).toBeVisible()
  await context.grantPermissions(['notifications'])
  // Granting the permission tells the page nothing by itself. This event is its occasion to look
  // at the permission again.
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await expect(banner(page)).toBeHidden()
})

test.describe('with the permission', () => {
  // With the permission there from the start nobody has to answer the banner, and `deviceOf` can
  // count on a subscription soon after the sign-in.
  test.use({ permissions: ['notifications'] })

  test('an open app tells of a push itself, but a reminder is always seen, and its tap reloads nothing', async ({
    page,
    lab,
  }) => {
    const chat = lab.driver.direct(MARYAM, AMIR)
    await openChat(page, lab, MARYAM, chat)
    const device = await deviceOf(page, lab, MARYAM)
    // The type doubles as the tag, so pushes of different types stand side by side while a second
    // one of the same type replaces the first.
    const send = async (data: { type: string; url?: string }) => {
      lab.driver.sendPush(MARYAM, { ...REMINDER, tag: data.type, data })
      await device.deliver()
    }
    // One full round: the reminder shows although the app is open, the tap leads to `path`, and
    // the notification is gone afterwards. The list is compared whole, so nothing may be left over
    // from an earlier round.
    const tapReminder = async (url: string, path: string) => {
      await send({ ...REMINDER.data, url })
      await expect.poll(device.notifications).toEqual(['Nika: Time for her medicine'])
      await device.tap()
      await expectAt(page, path)
      await expect.poll(device.notifications).toEqual([])
    }
    // A mark on `window` lives as long as its document. If any tap below loaded the page anew, the
    // check at the end would find it missing.
    await page.evaluate('window.isSamePage = true')
    await composer(page).fill('Half a thought')

    const here = new URL(page.url()).pathname
    // The wait begins before the push is sent, because the request may go out while `deliver` is
    // still running.
    const accountIsRead = page.waitForRequest('**/identity/me')
    await send({ type: 'account.practitioner_verified', url: '/settings' })
    await accountIsRead
    await expect(toasts(page)).toHaveText([/Your number was verified/])
    await toasts(page).getByRole('button', { name: 'Open' }).click()
    await expectAt(page, '/settings')
    expect(await device.notifications()).toEqual([])

    // Two leading slashes name another host, and the tap leads to the home page instead. The
    // `javascript:` address further down ends there as well.
    await tapReminder('//evil.example/x', '/')
    await jumpTo(page, '/no/such/page')
    await tapReminder('/journey', '/journey')
    await tapReminder('javascript:alert(1)', '/')
    // Back to the chat from where the test began, where the half-written message must have
    // outlived all the taps.
    await tapReminder(here, here)
    await expect(composer(page)).toHaveValue('Half a thought')
    expect(await page.evaluate('window.isSamePage')).toBe(true)

    // The lock would hide a toast or a message, so the system tells; what it shows leaves with the person.
    await composer(page).clear()
    await setPin(page, '2580')
    // Loading the page anew with a PIN set brings up the lock, which has to be there before the
    // pushes arrive.
    await page.goto('/settings')
    await expect(page.getByRole('dialog', { name: /locked/ })).toBeVisible()
    // Two types here and the reminder after them make three different tags, hence three
    // notifications. With a shared tag they would collapse into one.
    for (const type of ['security.signin_new_device', 'chat.message']) await send({ type })
    await send(REMINDER.data)
    await expect.poll(device.notifications).toHaveLength(3)
    await page.keyboard.type('2580')
    await row(page, 'Sign out').click()
    await page.getByRole('alertdialog').getByRole('button', { name: 'Sign out' }).click()
    await expectAt(page, '/login')
    await expect.poll(device.notifications).toEqual([])
  })

  test('an open app leaves to a notification what it cannot tell itself, and its tap leads to the call', async ({
    page,
    context,
    lab,
  }) => {
    test.slow()
    // The microphone is needed as well, because the call is answered on this page further down.
    await context.grantPermissions(['notifications', 'microphone'])
    const chat = lab.driver.direct(ELHAM, MARYAM)
    const maryam = lab.driver.onPhone(MARYAM)
    // The call should not stop ringing by itself while the steps deliver their pushes.
    lab.driver.ringFor(300_000)
    await atPhone(page, lab, ELHAM, chat)
    const device = await deviceOf(page, lab, ELHAM)

    await test.step('it rings by itself, and shows the message', async () => {
      const call = maryam.place(chat)
      await expect(ringOf(page)).toBeVisible()
      lab.driver.as(MARYAM).send(chat, 'گوشی را بردار')
      await device.deliver()
      // The ring and the message were already on the page, so the worker adds no notification for
      // either.
      expect(await device.notifications()).toEqual([])
      maryam.hangUp(call.callId)
      await expect(ringOf(page)).toBeHidden()
    })

    await test.step('the therapist’s home has no chats, and never rings', async () => {
      await jumpTo(page, '/practitioner?apc=practitioner')
      // The wish for the other home leaves the address once it is fulfilled.
      await expect(page).toHaveURL('/practitioner')
      lab.driver.as(MARYAM).send(chat, 'کجایی؟')
      await expect(toasts(page)).toHaveText([/کجایی؟/])
      await device.deliver()
      expect(await device.notifications()).toEqual([expect.stringContaining('کجایی؟')])
      maryam.place(chat)
      await device.deliver()
      // The list holds the call alone, so the notification of the message before it is gone by
      // now.
      expect(await device.notifications()).toEqual([expect.stringContaining('تماس صوتی')])
      await device.tap()
      await answer(page)
      await expect.poll(device.notifications).toEqual([])
      expect(lab.driver.callIn(chat)?.state).toBe('accepted')
    })

    await test.step('without a connection it hears of nothing', async () => {
      const summary = await keepSummary(page)
      await hangUp(page)
      await summary.getByRole('button', { name: 'Back to chat' }).click()
      // The fault must stand before the sockets are cut, or the app could connect again at once.
      // It has no end, so each further attempt is lost too.
      lab.driver.fault({ event: 'connect', lose: 'request', times: Infinity })
      lab.driver.cutSockets(ELHAM)
      await expect(page.getByText('Connection lost')).toBeVisible()
      lab.driver.as(MARYAM).send(chat, 'فردا می‌بینمت')
      await device.deliver()
      // The open page cannot have heard of the message, so this time the notification has to tell
      // of it.
      expect(await device.notifications()).toEqual([expect.stringContaining('فردا')])
    })
  })

  test('a closed app shows every push, and a tap leads to the persona that it is for', async ({
    page,
    lab,
  }) => {
    await signedIn(page, lab, ELHAM)
    await page.goto('/')
    const device = await deviceOf(page, lab, ELHAM)
    await leaveApp(page)
    lab.driver.sendPush(ELHAM, {
      title: 'Quorel',
      body: 'Shall I add it?\nACT-AB12CD',
      data: { type: 'assistant.reply_ready', url: '/practitioner/settings', apc: 'practitioner' },
    })
    await device.deliver()
    await expect.poll(device.notifications).toEqual(['Quorel: Shall I add it?'])

    // This page answers no tap, so it is loaded anew.
    await page.goto('/offline.html')
    // The tap starts the app, and the app registers as it starts, so the wait must be set up
    // before the tap.
    const registered = page.waitForRequest('**/v1/subscriptions')
    await device.tap()
    await expect(row(page, 'Notifications')).toBeVisible()
    await expectAt(page, '/practitioner/settings')
    await registered

    await leaveApp(page)
    lab.driver.sendPush(ELHAM, REMINDER)
    await device.deliver()
    await expect.poll(device.notifications).toEqual(['Nika: Time for her medicine'])

    // The session has ended meanwhile, and the next person finds the sign-in page.
    await page.goto('/offline.html')
    // With a useless token and a refresh that is refused, the app cannot renew the session when it
    // starts. It has to go to the sign-in page and take the former person's notifications away.
    await page.evaluate(() => localStorage.setItem('quorel_token', 'expired'))
    const body = { statusCode: 401, message: 'The refresh token has expired' }
    lab.driver.fault({ path: '/auth/token/refresh', answer: { status: 401, body } })
    await page.goto('/')
    await expectAt(page, '/login')
    await expect.poll(device.notifications).toEqual([])
  })

  test('two children’s medicines stand side by side, and a room’s message leads to the room', async ({
    page,
    lab,
  }) => {
    await signedIn(page, lab, MARYAM)
    await page.goto('/')
    const device = await deviceOf(page, lab, MARYAM)
    await leaveApp(page)
    const room = { conversationId: ROOMS.parents, conversationType: 'room' } as const
    // The first push has no address, so the way must come from the conversation's id and type. The
    // second names `/room/…`, and both taps must end at `/rooms/…`.
    for (const data of [{}, { url: `/room/${ROOMS.parents}`, apc: 'family' }] as const) {
      lab.driver.sendPush(MARYAM, {
        title: 'Sara',
        body: 'Hello',
        ...room,
        data: { type: 'room.message', ...data },
      })
      await device.deliver()
      await expect.poll(device.notifications).toEqual(['Sara: Hello'])
      await page.goto('/offline.html')
      await device.tap()
      await expectAt(page, `/rooms/${ROOMS.parents}`)
      await leaveApp(page)
    }

    // The tag is taken out, since two reminders tagged `dose` would replace each other. Without
    // it, one for Nika and one for Arad stay.
    const { tag, ...reminder } = REMINDER
    for (const title of ['Nika', 'Arad']) lab.driver.sendPush(MARYAM, { ...reminder, title })
    await device.deliver()
    await expect.poll(device.notifications).toHaveLength(2)
  })

  test('a sign-out during the registration leaves the browser unregistered', async ({
    page,
    lab,
  }) => {
    // Resolves with a function that lets the held request go on, so the test learns that the
    // registration is under way and decides when it arrives.
    const reached = Promise.withResolvers<() => Promise<void>>()
    // A PUT stays open until `arrive` is called, while other methods pass, among them the DELETE
    // that the test waits for.
    await page.route('**/v1/subscriptions', (route) =>
      route.request().method() === 'PUT'
        ? reached.resolve(() => route.continue())
        : route.continue(),
    )
    await signedIn(page, lab, MARYAM)
    await page.goto('/settings')
    const arrive = await reached.promise
    await row(page, 'Sign out').click()
    await page.getByRole('alertdialog').getByRole('button', { name: 'Sign out' }).click()
    await expectAt(page, '/login')

    // The order under test: the PUT is held, the person signs out, the PUT arrives, and a DELETE
    // must follow it. Otherwise the browser would stay registered for somebody who has left.
    const removal = page.waitForResponse((answer) => answer.request().method() === 'DELETE')
    await arrive()
    expect((await removal).ok()).toBe(true)
    expect(lab.driver.pushSubscriptions(MARYAM)).toEqual([])
  })
})

/** As somebody does in the browser's own settings. */
function allowNotifications(permission: string): void {
  // `configurable` allows a second definition: the last test sets `denied` before the page loads
  // and `granted` later in the same document, which would throw otherwise.
  Object.defineProperty(Notification, 'permission', { value: permission, configurable: true })
  document.dispatchEvent(new Event('visibilitychange'))
}

test('a reminder that is on says where nothing would arrive, until notifications are allowed', async ({
  page,
  lab,
}) => {
  await page.addInitScript(allowNotifications, 'denied')
  await signedIn(page, lab, MARYAM)
  await page.goto('/journey?section=medication')
  await page.getByRole('button', { name: 'Open Risperidone' }).press('Enter')
  const reminder = page.getByRole('switch', { name: 'Reminder' })
  const hint = page.getByText('This browser shows no notifications from Quorel.')
  await expect(reminder).toBeChecked()
  await expect(hint).toBeVisible()
  await expectUsableByEverybody(page)
  // The hint belongs to a reminder that is on: it goes when the switch is turned off, and returns
  // with it while the permission is still denied.
  await reminder.press('Space')
  await expect(hint).toBeHidden()
  await reminder.press('Space')
  await expect(hint).toBeVisible()
  await page.evaluate(allowNotifications, 'granted')
  await expect(hint).toBeHidden()
  await expect(reminder).toBeChecked()
})
