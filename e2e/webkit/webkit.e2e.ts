/*
 * Drives Safari's engine through one long journey in which MARYAM uses the page while AMIR acts
 * through the lab's driver. The steps share one browser and so build on each other: those after
 * the sign-in rely on its session. Page functions sent through `evaluate` report text, focus and
 * loudness, and polling retries them until the page has caught up.
 */
import { ROOMS } from '../../services/rooms/seed/ids.ts'
import { AMIR, MARYAM } from '../../services/testing/people.ts'
import { test as base, expect } from '../shared/fixtures.ts'
import { startWebKit, type WebKit } from './browser.ts'
import { loudness, meterSound } from './sound.ts'

const test = base.extend<{ webkit: WebKit }>({
  // biome-ignore lint/correctness/noEmptyPattern: the test tool reads here which fixtures it needs.
  webkit: async ({}, use) => {
    // Each test that asks for it gets its own browser; `end` closes the shell's input, at which
    // the shell kills its whole process group.
    const webkit = await startWebKit()
    await use(webkit)
    webkit.end()
  },
})

test('a family signs in, writes, saves a dose, and hears who calls and who speaks', async ({
  webkit: { open, tap, type, evaluate },
  lab,
  address,
}) => {
  // Triples the configured 90 s to 270 s, as the two calls of `forgetTouch` alone take 20 s.
  test.slow()
  const chat = lab.driver.direct(AMIR, MARYAM)
  const child = lab.driver.child(MARYAM)
  const shows = (text: string) =>
    expect.poll(() => evaluate(() => document.body.textContent)).toContain(text)
  /** For 5 s after a touch the engine lets a page sound, whatever the page does. */
  const forgetTouch = () => new Promise((resolve) => setTimeout(resolve, 10_000))
  /** One may be heard and the other not: both are told. */
  const hears = (who: string) =>
    expect
      .configure({ soft: true })
      .poll(() => evaluate(loudness), { message: `the loudness of ${who}`, intervals: [100] })
      .toBeGreaterThan(0.05)

  await test.step('who begins to speak long after the last touch is heard', async () => {
    await open(`${address}/kit`)
    // The meters live in the page's window, so each newly opened page needs them again, before it
    // connects anything to an outlet.
    await evaluate(meterSound)
    await tap('گوش دادن')
    await forgetTouch()
    await hears('the speaker')
  })

  await test.step('sign in', async () => {
    await open(`${address}/login`)
    await tap('شروع')
    await tap('می‌پذیرم')
    // `type` writes to whatever has the focus, so the field must have it first.
    await expect.poll(() => evaluate(() => document.activeElement?.id)).toBe('login-phone')
    await type(MARYAM.replace('+98', ''))
    await tap('ارسال کد')
    const code = () =>
      evaluate(() => document.querySelector('[data-testid="login-dev-code"]')?.textContent)
    await expect.poll(code).toMatch(/^\d{6}$/)
    await type(String(await code()))
    await shows('امیر صبوری')
  })

  await test.step('go to pay while a sheet has not come', async () => {
    lab.driver.rooms.add(MARYAM, ROOMS.paid)
    lab.driver.rooms.endPaidMonth(MARYAM, ROOMS.paid)
    // This promise never settles, so the sheet's file stays on its way throughout the step.
    lab.driver.fault({ path: /ComposerSheets/, delay: new Promise(() => {}) })
    // Until it answers, the page that is being left lives on, but is refused every file.
    lab.driver.fault({ path: /\/bank\/orders\//, delay: 1000 })
    await open(`${address}/rooms/${ROOMS.paid}`)
    await tap('افزودن پیوست')
    await tap('تمدید')
    await shows('Test bank')
  })

  await test.step('read and write in a chat', async () => {
    await open(address)
    await tap('امیر صبوری')
    lab.driver.as(AMIR).send(chat, 'نیکا خوابید؟')
    await shows('نیکا خوابید؟')
    await tap('پیام')
    await type('همین حالا')
    await tap('ارسال پیام')
    const sent = () =>
      evaluate(
        () =>
          document.querySelector('[aria-label="فرستاده شد"]')?.closest('[data-index]')?.textContent,
      )
    await expect.poll(sent).toContain('همین حالا')
  })

  await test.step('save a dose', async () => {
    child.addMedication({ name: 'Zinc' })
    await open(`${address}/journey?section=medication`)
    await evaluate(meterSound)
    await tap('باز کردن Zinc')
    await tap('تغییر مقدار یا ساعت‌ها')
    await tap('نصف قرص')
    await tap('روزی یک‌بار')
    await tap('ذخیره')
    await shows('مقدار تازه ثبت شد')
    // Asks the lab as well, since the page's message alone does not prove that the dose was
    // stored.
    expect(child.medication('Zinc').currentSchedule?.amountPerDose).toBe('نصف قرص')
  })

  await test.step('a call rings long after the last touch', async () => {
    await forgetTouch()
    // Silence first: from below 0.01 to above 0.05, the sound can only have begun with the call.
    expect(await evaluate(loudness)).toBeLessThan(0.01)
    lab.driver.onPhone(AMIR).place(chat)
    await shows('با شما تماس می‌گیرد')
    await hears('the ringtone')
  })
})
