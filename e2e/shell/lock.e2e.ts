import { HAMID, MARYAM } from '../../services/testing/people.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { messages } from '../shared/chat-steps.ts'
import { expect, signedIn, test } from '../shared/fixtures.ts'
import { enterOnFocus } from '../shared/late-enter.ts'
import { leaveFor, lockOf, setPin, setVisibility } from '../shared/lock-steps.ts'

test('the lock lies above what was open, takes digits, and leaves it as it was', async ({
  page,
  lab,
}) => {
  await signedIn(page, lab, MARYAM)
  await setPin(page, '2580')
  const lock = lockOf(page)
  const menu = page.getByRole('dialog', { name: 'منوی حساب' })

  await page.goto('/account-setup')
  await expect(lock, 'from the start, and on every page').toBeVisible()
  await expectUsableByEverybody(page)
  await page.keyboard.type('2581')
  await expect(lock.getByRole('alert')).toHaveText('این رمز درست نیست — دوباره تلاش کنید.')
  await page.keyboard.type('2580')
  await expect(lock).toHaveCount(0)

  await page.goto('/')
  await expect(lock, 'every start is locked').toBeVisible()
  await page.keyboard.type('2580')
  await page.getByRole('button', { name: 'منوی حساب' }).click()
  await expect(menu).toBeVisible()
  await leaveFor(page, 59_000)
  await expect(lock).toHaveCount(0)
  await leaveFor(page, 60_000)
  await expect(lock).toBeVisible()
  await page.keyboard.press('Escape')
  for (const digit of '2580') await lock.getByRole('button', { name: digit }).click()
  await expect(lock).toHaveCount(0)
  await expect(menu).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(menu).toBeHidden()
  await expect(page.locator('[inert]'), 'the page is alive again').toHaveCount(0)
})

test('a digit counts from the very moment in which the keys are back', async ({ page, lab }) => {
  await signedIn(page, lab, MARYAM)
  await setPin(page, '2580')
  await page.goto('/')
  const lock = lockOf(page)
  await expect(lock.getByRole('heading')).toBeFocused()
  await page.keyboard.type('111')
  await lock.getByRole('group').evaluate((keypad: HTMLFieldSetElement) => {
    const press = (key: string) => document.dispatchEvent(new KeyboardEvent('keydown', { key }))
    // As on a slow phone, the check lasts until the keys have been seen to rest.
    const digest = crypto.subtle.digest.bind(crypto.subtle)
    const rested = Promise.withResolvers()
    crypto.subtle.digest = (...asked) => rested.promise.then(() => digest(...asked))
    press('1')
    return new Promise((done) => {
      const watcher = new MutationObserver(() => {
        if (keypad.disabled) requestAnimationFrame(() => setTimeout(rested.resolve))
        else {
          watcher.disconnect()
          done(press('۲'))
        }
      })
      watcher.observe(keypad, { attributeFilter: ['disabled'] })
    })
  })
  await page.keyboard.type('580')
  await expect(lock).toHaveCount(0)
})

test('the lock asks for the finger once by itself, and then on request', async ({ page, lab }) => {
  await signedIn(page, lab, MARYAM)
  await setPin(page, '2580', { biometricCredId: 'AAAA' })
  await page.addInitScript(() => {
    let isRefused = true
    navigator.credentials.get = async () => {
      if (!isRefused) return { id: 'AAAA', type: 'public-key' }
      isRefused = false
      throw new DOMException('Put away', 'NotAllowedError')
    }
  })
  await page.goto('/')
  const lock = lockOf(page)
  await expect(lock).toBeVisible()
  await lock.getByRole('button', { name: 'باز کردن با چهره یا اثر انگشت' }).click()
  await expect(lock).toHaveCount(0)
})

test('a chat that is drawn under the lock takes no keys, and is not seen', async ({
  page,
  lab,
}) => {
  const chat = lab.driver.direct(MARYAM, HAMID)
  lab.driver.as(HAMID).send(chat, 'جواب آزمایش آمد')
  const sent: string[] = []
  page.on('request', (request) => sent.push(request.postData() ?? ''))
  page.on('websocket', (socket) => socket.on('framesent', (it) => sent.push(String(it.payload))))
  const hasSent = (event: string) => sent.some((frame) => frame.includes(`"${event}"`))
  await page.setViewportSize({ width: 1280, height: 800 })
  await signedIn(page, lab, MARYAM)
  await setPin(page, '2580')
  await page.goto(`/chat/${encodeURIComponent(chat)}`)
  const lock = lockOf(page)
  await expect(lock).toBeVisible()
  await expect(page.locator('[role="log"]')).toContainText('جواب آزمایش آمد')
  await expect(lock.getByRole('heading')).toBeFocused()

  // As a sheet that opens by itself is drawn.
  await page.evaluate(() => document.body.appendChild(document.createElement('input')).focus())
  await expect(lock.getByRole('heading')).toBeFocused()
  await expect(page.locator('body > input')).toHaveAttribute('inert')
  await page.locator('body > input').evaluate((field) => field.remove())
  await page.keyboard.press('Control+a')
  expect(await page.evaluate(() => String(getSelection()))).not.toContain('جواب آزمایش')

  await page.keyboard.type('1111')
  await page.keyboard.press('Enter')
  await expect(lock.getByRole('alert')).not.toBeEmpty()
  expect(hasSent('chat:seen')).toBe(false)
  await page.keyboard.type('2580')
  await expect.poll(() => hasSent('chat:seen')).toBe(true)
  await expect(messages(page)).toBeVisible()
  const field = page.getByRole('textbox', { name: 'پیام' })
  await expect(field).toHaveValue('')
  expect(hasSent('chat:append')).toBe(false)

  await field.fill('سپاس')
  await leaveFor(page, 60_000)
  await expect(lock.getByRole('heading')).toBeFocused()
  const enter = await enterOnFocus(page)
  await page.keyboard.type('2580')
  await expect(field, 'writing goes on where it stopped').toBeFocused()
  await enter.isPressed()
  await expect(field, 'an Enter that ends the PIN sends nothing').toHaveValue('سپاس')
  await page.keyboard.press('Enter')
  await expect(field).toHaveValue('')
})

test('a lock whose screen does not come covers the page, and can be reloaded', async ({
  page,
  lab,
}) => {
  let isGone = true
  await page.route(/AppLockScreen-/, (route) => (isGone ? route.abort() : route.continue()))
  await signedIn(page, lab, MARYAM)
  await page.goto('/settings?sheet=profile')
  // What is being written keeps the page from reloading by itself.
  await page.getByRole('dialog').getByRole('textbox').fill('مریم')
  await setPin(page, '2580')
  await leaveFor(page, 60_000)
  await expect(page.getByRole('heading')).toHaveText('نتوانستیم این را بارگذاری کنیم')

  // Not before the reload: the page asks again by itself, and would take the button away.
  page.on('request', (request) => {
    if (request.isNavigationRequest()) isGone = false
  })
  page.on('dialog', (question) => void question.accept())
  await page.getByRole('button', { name: 'بارگذاری دوباره' }).click({ timeout: 15_000 })
  await expect(lockOf(page)).toBeVisible()
})

test('time away locks an address where nothing is, too', async ({ page, lab }) => {
  await signedIn(page, lab, MARYAM)
  await setPin(page, '2580')
  await page.goto('/nothing/here')
  await expect(lockOf(page)).toBeVisible()
  await page.keyboard.type('2580')
  await expect(lockOf(page)).toHaveCount(0)
  await leaveFor(page, 60_000)
  await expect(lockOf(page)).toBeVisible()
})

test('a notice in a tab out of sight does not wait there for the next person', async ({
  page,
  lab,
}) => {
  const chat = lab.driver.direct(MARYAM, HAMID)
  const notice = page.locator('[data-sonner-toast]')
  await signedIn(page, lab, MARYAM)
  await page.goto('/nothing/here')
  await expect(page.getByRole('heading')).toBeVisible()
  await setVisibility(page, 'hidden')
  // Only what comes once the page has connected is noticed.
  await expect(async () => {
    lab.driver.as(HAMID).send(chat, 'جواب آزمایش آمد')
    await expect(notice.first()).toContainText('جواب آزمایش آمد', { timeout: 500 })
  }).toPass()

  await page.evaluate(() => {
    // A hidden tab draws no frames.
    window.requestAnimationFrame = () => 0
    localStorage.clear()
    dispatchEvent(new StorageEvent('storage', { key: null, storageArea: localStorage }))
  })
  await expect(notice).toHaveCount(0)
})
