/*
 * Walks practitioners through a clinic day in the browser: listing its sessions, starting one,
 * writing a report or closing a session as incomplete, and what the screen says when an answer
 * fails, comes late or is lost. Bookings are put into the service through lab.driver, the page
 * acts on them, and the outcome is read from the screen and, where it must be stored, from
 * planSession. The clock and the clinic setting are in place before signing in, and each fault is
 * laid before the step that is to meet it.
 */
import type { Page } from '@playwright/test'
import type { NewBooking } from '../../services/clinic/seed/day.ts'
import type { Lab } from '../../services/lab.ts'
import { ELHAM, REZA } from '../../services/testing/people.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'
import { jumpTo } from '../shared/jump.ts'
import { askForCode, codeField, expectAt } from '../shared/sign-in-steps.ts'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
/**
 * Matches by the prefix of the test id, in page order. Given a list, toHaveText therefore checks
 * the number of rows and their order along with their text.
 */
const rows = (page: Page) => page.getByTestId(/^clinic-booking-/)

/** The page's today, which no midnight ends in the middle of a journey. */
const day = '2026-03-10'

/**
 * Call it before the first navigation: an init script reaches only documents that are loaded after
 * it was added.
 */
async function withClinic(page: Page) {
  await page.clock.setSystemTime(`${day}T08:00:00+03:30`)
  // In a build for tests this stands in for the build's own setting.
  await page.addInitScript('globalThis.__QUOREL_CLINIC__ = true')
}

/**
 * The shared day is spread first, so a booking that names its own day keeps it, as 'tomorrow' does
 * further down.
 */
const book = (lab: Lab, phone: string, bookings: NewBooking[]) =>
  lab.driver.clinicDay(phone, { bookings: bookings.map((one) => ({ day, ...one })) })

test("a practitioner records one of the day's sessions, and closes another", async ({
  page,
  lab,
}) => {
  // The 10:00 booking is put in ahead of the 09:00 one on purpose: the list has to sort by time,
  // not by the order of arrival.
  book(lab, ELHAM, [
    { id: 'second', at: '10:00', isGroup: true, mode: 'online' },
    {
      id: 'first',
      at: '09:00',
      minutes: 45,
      title: 'Speech',
      patient: { firstName: 'Ava', lastName: '' },
    },
    { id: 'guest', at: '11:00', patient: { registered: false } },
    { id: 'gone', at: '12:00', state: 'cancelled' },
    { id: 'shared', at: '13:00', state: 'in_progress' },
  ])
  await withClinic(page)
  await inLanguage(page, 'en')
  await signedIn(page, lab, ELHAM, 'practitioner')
  await page.goto('/practitioner/more')
  await page.getByRole('button', { name: "Today's clinic sessions" }).click()
  await expect(rows(page)).toHaveText([
    /^Ava09:00 to 09:45 · Speech/,
    /· Online/,
    /\(Guest\)/,
    /Cancelled$/,
    /In progress$/,
  ])
  // Five rows but four buttons: one of the bookings is shown without a way to open it.
  await expect(page.getByTestId('clinic-today-list').getByRole('button')).toHaveCount(4)
  await expectUsableByEverybody(page, 'main')

  const press = (id: string) => page.getByTestId(id).press('Enter')
  await press('clinic-booking-first')
  // The start is sent but its answer gets lost. The form has to open all the same and show no
  // error; going on stays disabled while the notes are empty.
  lab.driver.fault({ path: '/start', lose: 'answer' })
  await press('report-start')
  await expect(page.getByTestId('report-review-open')).toBeDisabled()
  await expect(page.getByTestId('report-error')).toBeHidden()
  // The spaces around the text matter: the field must give them back unchanged later, while the
  // stored report must come without them.
  await page.getByLabel('Session notes').fill(' Said two new words ')
  await expectUsableByEverybody(page, 'main')

  await test.step('what is written outlasts the way back, and a booking that is closed elsewhere', async () => {
    const notes = page.getByLabel('Session notes')
    await page.goBack()
    await press('clinic-booking-shared')
    await expect(notes).toHaveValue('')
    await notes.fill('Too late')
    await press('report-review-open')
    // Closes the booking behind the page's back, between writing and saving, so that the save
    // meets a session that is already completed. The text must stay readable, since it was not
    // stored.
    lab.driver.planSession('shared').change({ state: 'completed' })
    await press('report-save')
    await expect(page.getByTestId('report-closed')).toContainText('already been recorded')
    await expect(notes).toHaveValue('Too late')
    await page.goBack()
    await press('clinic-booking-first')
    await expect(notes).toHaveValue(' Said two new words ')
  })
  await press('report-review-open')

  // Neither the report nor the read after it gets through.
  const reread = page.waitForResponse(/bookings\/first$/)
  // With both requests failing, the page cannot know whether the report was recorded, so it has to
  // say so and keep the text. Each fault is used up by one request, which is why the second save
  // succeeds without any clearing.
  lab.driver.fault({ path: '/delivered-session', answer: { status: 503 } })
  lab.driver.fault({ path: '/bookings/first', answer: { status: 503 } })
  await press('report-save')
  await reread
  await expect(page.getByTestId('report-error')).toContainText("We can't tell yet")
  await expect(page.getByTestId('report-review')).toContainText('Said two new words')
  await press('report-save')
  await expect(page.getByTestId('report-done')).toContainText('Session recorded')
  const { report } = lab.driver.planSession('first').read()
  expect(report).toEqual({ notes: 'Said two new words', deliveredAt: expect.any(String) })

  await button(page, "Back to today's sessions").press('Enter')
  await expect(rows(page).first()).toContainText('Recorded')
  await press('clinic-booking-second')
  await press('report-start')
  await expect(page.getByTestId('report-exempt')).toContainText('group session')
  // A group session needs no notes, so going on is enabled here with nothing written, unlike in
  // the first booking.
  await expect(page.getByTestId('report-review-open')).toBeEnabled()
  await press('incomplete-open')
  // One letter padded with spaces is not accepted as a reason.
  await page.getByLabel('Reason').fill(' x ')
  await expect(page.getByTestId('incomplete-save')).toBeDisabled()
  await page.getByLabel('Reason').fill('Fever')
  await press('incomplete-save')
  await expect(page.getByTestId('report-done')).toContainText('closed as incomplete')
  expect(lab.driver.planSession('second').read().incompleteReason).toBe('Fever')

  await jumpTo(page, '/practitioner/clinic/first')
  await expect(page.getByTestId('report-closed')).toContainText('already been recorded')
  await expect(page.getByRole('textbox')).toBeHidden()
  await jumpTo(page, '/practitioner/clinic/guest')
  await expect(page.getByTestId('report-closed')).toContainText("isn't registered")
  await jumpTo(page, '/practitioner/clinic/nowhere')
  await expect(page.getByTestId('report-failed')).toContainText("wasn't found")
})

test('a report that is refused once its writer is back says so there', async ({ page, lab }) => {
  book(lab, ELHAM, [{ id: 'first', at: '09:00', state: 'in_progress' }])
  await withClinic(page)
  await inLanguage(page, 'en')
  await signedIn(page, lab, ELHAM, 'practitioner')
  await page.goto('/practitioner/clinic')
  const press = (id: string) => page.getByTestId(id).press('Enter')
  await press('clinic-booking-first')
  await page.getByTestId('report-notes').fill('Two new words')
  await press('report-review-open')
  // The fault waits on delay until arrive is called, which leaves time to go away and come back
  // while the save is still under way.
  const { delay, arrive } = heldAnswer()
  lab.driver.fault({ path: '/delivered-session', delay, answer: { status: 503 } })
  await press('report-save')
  await page.goBack()
  await press('clinic-booking-first')
  // Has to be checked before arrive(): locked notes show that the returning page still knows of
  // the pending save.
  await expect(page.getByTestId('report-notes')).not.toBeEditable()
  arrive()
  await expect(page.getByTestId('report-error')).toContainText("We can't tell yet")
  await expect(page.getByTestId('report-notes')).toHaveValue('Two new words')
})

test.describe('far from the clinic', () => {
  test.use({ timezoneId: 'Europe/Berlin' })

  test("the day is the clinic's, although its settings cannot be read, and ends at its midnight", async ({
    page,
    lab,
  }) => {
    book(lab, ELHAM, [
      { id: 'today', at: '12:00' },
      { id: 'tomorrow', day: '2026-03-11', at: '09:00' },
    ])
    await withClinic(page)
    await inLanguage(page, 'en')
    await signedIn(page, lab, ELHAM, 'practitioner')
    // Two failures, because the page asks for the settings a second time by itself before it gives
    // up.
    const unreadable = { path: '/v1/clinic', answer: { status: 503 }, times: 2 }
    lab.driver.fault(unreadable)
    await page.goto('/practitioner/clinic')
    await expect(page.getByRole('alert')).toContainText("The clinic can't be reached")
    await button(page, 'Try again').click()
    // Noon at +03:30 is 08:30 UTC, which is 09:30 in Berlin in March.
    await expect(rows(page)).toHaveText([/12:00 to.*Your time: 09:30/])

    await page.clock.setSystemTime('2026-03-10T23:00:00+03:30')
    await jumpTo(page, '/practitioner/more')
    lab.driver.fault(unreadable)
    let tries = 0
    // Waits for the second failed reading, so that the rows are checked after the page has run out
    // of tries. The address is tested first, so other responses don't raise the count. This time
    // the list must appear regardless, unlike on the first visit.
    const failed = page.waitForResponse((one) => one.url().endsWith('/v1/clinic') && ++tries === 2)
    await jumpTo(page, '/practitioner/clinic')
    await failed
    await expect(rows(page)).toHaveText([/12:00 to/])

    // One minute past the clinic's midnight it is 21:31 on March 10 in Berlin. The date and the
    // rows must change by the clinic's day, without a navigation.
    await page.clock.setSystemTime('2026-03-11T00:01:00+03:30')
    await expect(page.getByText('March 11, 2026')).toBeVisible()
    await expect(rows(page)).toHaveText([/09:00 to/])
  })
})

test("the next practitioner sees only his own day, although the former one's renewal ends late", async ({
  page,
  lab,
}) => {
  book(lab, REZA, [{ id: 'his', at: '09:00' }])
  book(lab, ELHAM, [
    { id: 'elham-started', at: '10:30', state: 'in_progress' },
    { id: 'elham-next', at: '15:00' },
  ])
  await withClinic(page)
  await signedIn(page, lab, ELHAM, 'practitioner')
  await page.goto('/clinic')
  await page.getByTestId('clinic-booking-elham-started').click()
  await page.getByTestId('report-notes').fill('Hers alone')
  await page.goBack()
  await expect(page.getByTestId('clinic-booking-elham-next')).toBeVisible()

  // The 401 makes the page renew Elham's token, and the answer to that renewal is held back until
  // Reza has signed in.
  const renewal = heldAnswer()
  lab.driver.fault({ path: '/bookings/elham-next', answer: { status: 401 } })
  lab.driver.fault({ path: '/auth/token/refresh', delay: renewal.delay })
  const asked = page.waitForRequest(/token\/refresh$/)
  await page.getByTestId('clinic-booking-elham-next').click()
  const request = await asked

  await jumpTo(page, '/practitioner/more')
  await button(page, 'خروج از حساب').click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'خروج از حساب' }).click()
  await button(page, 'شروع').click()
  await button(page, 'می‌پذیرم').click()
  await codeField(page).fill(await askForCode(page, REZA.slice(3)))
  await expectAt(page, '/practitioner')
  renewal.arrive()
  // Waits until the late answer has wholly arrived; checking sooner could pass before it had a
  // chance to do harm. The response is null if the page dropped the request, hence the optional
  // call.
  await (await request.response())?.finished()

  await jumpTo(page, '/practitioner/clinic')
  await expect(page.getByTestId('clinic-booking-his')).toBeVisible()
  await expect(rows(page)).toHaveCount(1)

  // Hands Elham's started session to Reza, so that he may open the very booking she wrote notes
  // for. An empty field then shows that her draft did not pass to him in the same browser.
  lab.driver.planSession('elham-started').change({ practitionerUid: lab.driver.person(REZA).uid })
  await jumpTo(page, '/practitioner/clinic/elham-started')
  await expect(page.getByTestId('report-notes')).toHaveValue('')
})

test('without the clinic section, nothing of it is fetched', async ({ page, lab }) => {
  const fetched: string[] = []
  // Listens from before the sign-in, so that requests made while the app loads are counted too.
  page.on('request', (request) => fetched.push(request.url()))
  await signedIn(page, lab, ELHAM, 'practitioner')
  await page.goto('/practitioner/more')
  await expect(button(page, 'خروج از حساب')).toBeVisible()
  await jumpTo(page, '/practitioner/clinic/elham-next')
  await expectAt(page, '/practitioner')
  await expect(page.getByRole('main')).toContainText('نیکا')
  // Compares the addresses themselves rather than their number, so a failure names what was
  // fetched.
  expect(fetched.filter((address) => /assets\/Clinic|context\/switch|authz/.test(address))).toEqual(
    [],
  )
})
