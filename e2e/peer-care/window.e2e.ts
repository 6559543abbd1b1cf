import type { Page } from '@playwright/test'
import { ELHAM, MARYAM, NEIGHBOURS } from '../../services/testing/people.ts'
import { button, holdAnswer, openJourney, pullToRefresh } from '../journey/home-steps.ts'
import { breakReads } from '../journey/medicine-steps.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { messages, openChat, write } from '../shared/chat-steps.ts'
import { doubleTap } from '../shared/double-tap.ts'
import { expect, signedIn, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'
import { isHeld } from '../shared/held-page.ts'
import { jumpTo } from '../shared/jump.ts'
import { setVisibility } from '../shared/lock-steps.ts'
import { AREA, pickDay, press, said, screenOf, sentTo } from './peer-steps.ts'

const { SHIRIN, NARGES } = NEIGHBOURS

const status = (page: Page) => page.getByTestId('care-window-status')

test('a paid window, from the request to the income', async ({ page, lab, openDevice }) => {
  test.slow()
  const { peerCare, fault } = lab.driver
  peerCare.clearWindows()
  const uid = peerCare.host(SHIRIN, { availability: { maxHours: 4 } })
  const requests = sentTo(page, /^POST .*care-windows$/)
  await signedIn(page, lab, MARYAM)
  await page.goto(`${AREA}&view=careRequest&uid=${uid}`)
  const send = button(page, 'ارسال درخواست')
  await send.click()
  await expect(page.getByRole('alert')).toHaveText('تاریخ را انتخاب کنید.')
  await page.getByRole('button', { name: /^تاریخ/ }).click()
  await button(page, 'ماه بعد').click()
  await button(page, '۲').click()
  await page.getByLabel('پایان · ساعت').selectOption('20')
  await page.getByLabel('یادداشتی برای میزبان').fill(' خرگوشش توی کیف است. ')
  await page.getByRole('button', { name: /^دارو/ }).click()
  await send.click()
  await expect(page.getByRole('alert')).toHaveText('این نوبت از حداکثر زمان میزبان طولانی‌تر است.')
  await page.getByLabel('پایان · ساعت').selectOption('12')
  await page.getByLabel('پایان · دقیقه').selectOption('30')
  await expect(said(page, '۳۰۰٬۰۰۰ تومان برای ۲٫۵ ساعت')).toBeVisible()
  await expectUsableByEverybody(page)
  fault({ method: 'POST', path: '/care-windows', lose: 'answer' })
  await doubleTap(send)
  await expect(status(page)).toContainText('در انتظار پاسخ')
  expect(requests).toHaveLength(2)
  const id = peerCare.windowsOf(MARYAM)[0]?.id ?? ''
  await expect(page).toHaveURL(screenOf(id))

  const host = await openDevice()
  const acts = sentTo(host, /^POST .*care-windows\/[^/]+:/)
  await openJourney(host, lab, SHIRIN, `${AREA}&view=windows`)
  await host.getByRole('region', { name: 'As host' }).getByRole('button').click()
  await expect(said(host, 'خرگوشش توی کیف است.')).toBeVisible()
  await expect(host.getByText(/years · girl$/)).toBeVisible()
  fault({ path: /:accept$/, lose: 'answer' })
  await doubleTap(button(host, 'Accept'))
  await expect(status(host)).toContainText('Awaiting payment')
  await expect(host.getByText('Nothing changed')).toHaveCount(0)
  expect(acts).toEqual([{}])

  await pullToRefresh(page)
  const opened = page.waitForEvent('popup')
  await page.getByRole('link', { name: 'پرداخت ۳۰۰٬۰۰۰ تومان' }).click()
  const bank = await opened
  const read = page.waitForResponse(/care-windows\/[^/]+$/)
  await button(page, 'پرداخت کرده‌ام — بررسی').click()
  await read
  await expect(page.getByText('اگر پرداخت کرده‌اید، لطفاً دوباره پرداخت نکنید')).toBeVisible()
  await expect(page.getByRole('link', { name: 'پرداخت ۳۰۰٬۰۰۰ تومان' })).toBeVisible()
  await setVisibility(page, 'hidden')
  await button(bank, 'Pay').click()
  await expect(status(bank)).toContainText('تأیید شد')
  await bank.close()
  await setVisibility(page, 'visible')
  await press(page, 'فرزندم را تحویل دادم')
  await expect(said(page, 'در انتظار تأیید میزبان')).toBeVisible()

  peerCare.moveClockTo(id, 'startsAt')
  await pullToRefresh(host)
  await expect(host.getByText('Who to call')).toBeVisible()
  await expect(host.getByText(/^The family hasn't shared anything about medication/)).toBeVisible()
  await button(host, 'Yes, they arrived').click()
  await expect(host.getByText(/Host confirmed \d\d:\d\d/)).toBeVisible()
  await press(host, 'Mark as done')
  await expect(said(host, 'Waiting for the other side to confirm.')).toBeVisible()

  await pullToRefresh(page)
  await button(page, 'تأیید پایان نوبت').click()
  await expect(button(page, 'ارسال امتیاز')).toBeDisabled()
  await press(page, '۴ ستاره')
  await page.getByLabel('چند کلمه').fill('نیکا آرام برگشت. ')
  await page.getByRole('link', { name: 'اتاق‌ها' }).click()
  await page.goBack()
  fault({ path: '/ratings', lose: 'answer' })
  await button(page, 'ارسال امتیاز').click()
  await expect(said(page, 'به این نوبت امتیاز داده‌اید.')).toBeVisible()
  expect(peerCare.reviewsOf(SHIRIN)).toMatchObject([{ stars: 4, text: 'نیکا آرام برگشت.' }])

  await pullToRefresh(host)
  await button(host, '5 stars').click()
  await button(host, 'Send rating').click()
  await expect(said(host, 'You have rated this window.')).toBeVisible()

  await jumpTo(host, `${AREA}&view=host&uid=${uid}`)
  await press(host, 'Reply')
  await host.getByRole('textbox').fill('She is welcome.')
  await press(host, 'Send reply')
  await expect(host.getByRole('article')).toContainText(
    /نیکا آرام برگشت.*Host's replyShe is welcome/,
  )
  await jumpTo(host, '/settings/income')
  await expect(host.getByRole('region', { name: 'Care windows' })).toContainText(/2\.5 h.*270,000/)

  await jumpTo(page, '/journey')
  fault({ path: '/care-history', answer: { status: 500 } })
  await page.getByTestId('care-history-row').click()
  await press(page, 'تلاش دوباره')
  await expect(page.getByRole('main').getByRole('listitem')).toContainText([
    '۱۰:۰۰ تا ۱۲:۳۰ · ۲٫۵ ساعت',
  ])
  await expect(said(page, 'تحویل ثبت و تأیید شد')).toBeVisible()
  await expectUsableByEverybody(page)
})

test.describe('from another time zone', () => {
  test.use({ timezoneId: 'America/Los_Angeles' })

  test("a family sees when the care is by the host's clock", async ({ page, lab }) => {
    const uid = lab.driver.peerCare.host(SHIRIN, { availability: { maxHours: 4 } })
    await openJourney(page, lab, MARYAM, `${AREA}&view=careRequest&uid=${uid}`)
    await pickDay(page, '14')
    await page.getByLabel('Start · hour').selectOption('20')
    await page.getByLabel('End · hour').selectOption('22')
    const inIran = page.getByText(/^In Iran: \w+ 15, \d{4}, 0[67]:30–0[89]:30$/)
    await expect(inIran).toBeVisible()
    await press(page, 'Send request')
    await expect(status(page)).toContainText('Requested')
    await expect(inIran).toBeVisible()
  })
})

test('a request for care that is on its way is neither sent again nor changed', async ({
  page,
  lab,
}) => {
  const { peerCare } = lab.driver
  peerCare.clearWindows()
  const uid = peerCare.host(SHIRIN, { availability: { maxHours: 4 } })
  const requests = sentTo(page, /^POST .*care-windows$/)
  // A host's record may hold only the account's id.
  await page.route(`**/hosts/${uid}`, async (route) => {
    const response = await route.fetch()
    await route.fulfill({ response, json: { ...(await response.json()), name: uid } })
  })
  await openJourney(page, lab, MARYAM, `${AREA}&view=host&uid=${uid}`)
  await expect(page.getByRole('heading', { name: 'شیرین دلاوری' })).toBeVisible()
  await press(page, 'Request care')
  await pickDay(page, '2')
  const note = page.getByRole('textbox')
  await note.fill('His rabbit is in the bag')
  const alert = page.getByRole('alert')
  await expect(page.getByText('360,000')).toBeVisible()
  peerCare.host(SHIRIN, { price: 200_000, availability: { maxHours: 4 } })
  await doubleTap(button(page, 'Send request'), '600,000')
  await expect(alert).toContainText("The host's price has changed")
  await expect(page.getByText('600,000')).toBeVisible()
  expect(requests).toEqual([])
  const letThrough = holdAnswer(lab, 'POST', '/care-windows')
  await press(page, 'Send request')
  await jumpTo(page, '/settings')
  await expect(note).toBeHidden()
  await page.goBack()
  await expect(note).not.toBeEditable()
  await expect(button(page, 'Sending…')).toBeDisabled()
  letThrough()
  await expect(note).toHaveValue('')
  await expect(note).toBeEditable()
  expect(requests).toHaveLength(1)

  await pickDay(page, '3')
  lab.driver.fault({ method: 'POST', path: '/care-windows', answer: { status: 504 } })
  const givenUp = page.waitForRequest((one) => one.method() === 'POST')
  await press(page, 'Send request')
  await expect(alert).toContainText("We can't tell yet")
  await expect(page.getByRole('button', { name: /^Date/ })).toBeDisabled()
  await press(page, 'Send request')
  await expect(button(page, 'Send request')).toBeEnabled()
  await expect(alert).toContainText("We can't tell yet")
  expect(requests).toHaveLength(2)

  // It reaches the service after all, while its writer is elsewhere.
  await jumpTo(page, '/settings')
  await expect(note).toBeHidden()
  await page.request.fetch(await givenUp)
  await page.goBack()
  await button(page, 'Open').click()
  await expect(status(page)).toContainText('Requested')
  expect([requests.length, peerCare.windowsOf(MARYAM).length]).toEqual([2, 2])
})

test('a host names a price, declines, and cancels', async ({ page, lab }) => {
  const { peerCare, fault } = lab.driver
  peerCare.clearWindows()
  const asked = (startsInHours: number) =>
    peerCare.addWindow(MARYAM, NARGES, { status: 'requested', priceToman: null, startsInHours }).id
  const [first, second, third, free] = [asked(24), asked(48), asked(72), asked(96)]
  const acts = sentTo(page, /^POST .*care-windows\/[^/]+:/)
  await openJourney(page, lab, NARGES, screenOf(first))
  await button(page, 'Accept').click()
  await expect(said(page, 'Enter an amount for the whole window.')).toBeVisible()
  await page.getByLabel('Your price for this window').fill('۱۲۰٬۰۰۰')
  await expectUsableByEverybody(page)

  fault({ path: /:accept$/, lose: 'answer' })
  fault({ method: 'GET', path: first, lose: 'request' })
  await button(page, 'Accept').click()
  await expect(page.getByText("We can't tell yet")).toBeVisible()
  await button(page, 'Accept').click()
  await expect(status(page)).toHaveText(/^Awaiting payment120,000/)
  await expect(page.getByRole('link', { name: /^Pay/ })).toHaveCount(0)
  expect(acts).toEqual([{ priceToman: 120_000 }])

  await jumpTo(page, screenOf(second))
  const word = page.getByLabel('A word for the family')
  await word.fill(' Away that day ')
  await jumpTo(page, '/settings')
  await expect(word).toBeHidden()
  await page.goBack()
  await expect(word).toHaveValue(' Away that day ')
  const letThrough = holdAnswer(lab, 'POST', /:decline$/)
  await press(page, 'Decline')
  await jumpTo(page, '/settings')
  await expect(word).toBeHidden()
  letThrough()
  await expect.poll(() => isHeld(page), 'by a word that was sent').toBe(false)
  await page.goBack()
  await expect(status(page)).toHaveText('Declined')
  expect(peerCare.window(second).declineReason).toBe('Away that day')

  await jumpTo(page, screenOf(third))
  await expect(status(page)).toHaveText('Requested')
  await word.fill('Away again')
  peerCare.changeWindow(third, { status: 'cancelled' })
  await press(page, 'Decline')
  await expect(said(page, 'Not done. Nothing changed.')).toBeVisible()
  await expect(status(page)).toHaveText('Cancelled')
  await expect.poll(() => isHeld(page), 'by a word about what nobody asks').toBe(false)

  await jumpTo(page, screenOf(free))
  fault({ path: '/care-card', answer: { status: 500 } })
  fault({ path: '/compatibility', answer: { status: 500 } })
  await page.getByLabel('Your price for this window').fill('0')
  await press(page, 'Accept')
  await expect(status(page)).toHaveText('ConfirmedFree')
  await expect(page.getByRole('main').getByRole('alert')).toHaveCount(2)
  await button(page, 'Try again').last().press('Enter')
  await expect(page.getByText(/^Melatonin · 20:30$/)).toBeVisible()
  await press(page, 'Try again')
  await expect(page.getByRole('main').getByRole('alert')).toHaveCount(0)

  const medicationTimes = [{ name: 'x'.repeat(200), times: ['08:00'] }, { name: 'قرص آهن 5mg' }]
  fault({ path: '/care-card', answer: { status: 200, body: { medicationTimes } } })
  await pullToRefresh(page)
  await expect(said(page, 'قرص آهن 5mg')).toHaveCSS('direction', 'rtl')
  expect((await button(page, 'Tell the parent').boundingBox())?.width).toBeLessThan(390)
  await expectUsableByEverybody(page)
  await press(page, 'Cancel this window')
  await expect(status(page)).toContainText('Cancelled')
})

test('who comes back while their answer travels gives no second one, and sees what it changed', async ({
  page,
  lab,
}) => {
  const { id } = lab.driver.peerCare.addWindow(MARYAM, NARGES, {
    status: 'requested',
    priceToman: null,
  })
  await openJourney(page, lab, NARGES, screenOf(id))
  const price = page.getByLabel('Your price for this window')
  await price.fill('120000')
  const { promise, resolve: letThrough } = Promise.withResolvers<void>()
  await page.route(/:accept$/, async (route) => {
    await promise
    await route.continue()
  })
  await press(page, 'Accept')
  await jumpTo(page, '/settings')
  await expect(price).toBeHidden()
  await page.goBack()
  await expect(price).toHaveValue('120000')
  await expect(button(page, 'Accept')).toBeDisabled()
  await expect(button(page, 'Decline')).toBeDisabled()
  letThrough()
  await expect(status(page)).toHaveText(/^Awaiting payment120,000/)
  await expect(button(page, 'Cancel this window')).toBeEnabled()
})

test('the handover is recorded over the care group, once on each side', async ({
  page,
  lab,
  openDevice,
}) => {
  const { peerCare, fault } = lab.driver
  const { id, conversationRef } = peerCare.addWindow(ELHAM, SHIRIN, { status: 'in_progress' })
  const group = conversationRef ?? ''
  const handOver = button(page, 'فرزندم را تحویل دادم')
  const fetched: string[] = []
  page.on('request', (request) => fetched.push(request.url()))
  await openChat(page, lab, ELHAM, lab.driver.direct(ELHAM, MARYAM))
  expect(fetched.filter((url) => /CareHandoverBar|care-windows/.test(url))).toEqual([])
  await jumpTo(page, `/chat/${group}`)
  await expect(handOver).toBeVisible()
  await expectUsableByEverybody(page)
  fault({ path: 'handover:arrival', lose: 'answer' })
  await handOver.click()
  await expect(handOver).toHaveCount(0)

  const host = await openDevice()
  await openJourney(host, lab, SHIRIN, screenOf(id))
  await button(host, 'Tell the parent').click()
  await host.getByRole('textbox').fill('He is asleep')
  const heard = messages(page).getByText('He is asleep')
  fault({ event: 'chat:append', lose: 'answer' })
  await button(host, 'Send').click()
  await expect(heard).toBeVisible()
  await host.clock.fastForward(15_000)
  await expect(host.getByText(/^We can't tell yet/)).toBeVisible()
  const leaveAndReturn = async () => {
    await jumpTo(host, '/settings')
    await expect(button(host, 'Send')).toBeHidden()
    await host.goBack()
  }
  await leaveAndReturn()
  const { delay, arrive } = heldAnswer()
  fault({ event: 'chat:append', delay })
  await button(host, 'Send').click()
  await leaveAndReturn()
  await expect(host.getByRole('textbox')).not.toBeEditable()
  arrive()
  await expect(said(host, 'Sent to the parent.')).toBeVisible()
  await press(host, 'Tell the parent')
  await host.getByRole('textbox').fill('He has eaten')
  lab.driver.as(SHIRIN).send(group, 'And awake')
  await expect(messages(page).getByText('And awake')).toBeVisible()
  await expect(heard).toHaveCount(1)

  fault({ path: 'handover:arrival', answer: { status: 409 } })
  fault({ method: 'GET', path: id, answer: { status: 500 } })
  await press(host, 'Yes, they arrived')
  await expect(said(host, 'Not recorded. Tap again.')).toBeVisible()
  await expect(host.getByRole('textbox')).toHaveValue('He has eaten')

  await button(host, 'Open the care group').click()
  await expect(messages(host).getByText('He is asleep')).toHaveCount(1)
  await host.goBack()
  await expect(host.getByRole('textbox')).toHaveValue('He has eaten')
  await button(host, 'Open the care group').click()
  await expect(said(host, 'The family recorded the handover. Confirm they arrived.')).toBeVisible()
  await button(host, 'Yes, they arrived').click()
  await expect(button(host, 'Yes, they arrived')).toHaveCount(0)
  const { arrivalReportedAt } = peerCare.window(id)

  // As if the other parent were quicker, on another phone, once nothing of this one can still arrive.
  await page.clock.fastForward(121_000)
  peerCare.changeWindow(id, { arrivalReportedAt: null })
  await jumpTo(page, screenOf(id))
  await expect(status(page)).toContainText('در جریان')
  peerCare.changeWindow(id, { arrivalReportedAt })
  await handOver.click()
  await expect(said(page, 'این تحویل قبلاً ثبت شده بود.')).toBeVisible()
  await expect(said(page, 'تحویل ثبت شد')).toBeVisible()

  peerCare.changeWindow(id, { arrivalReportedAt: null })
  await press(page, 'باز کردن گروه مراقبت')
  await expect(handOver).toBeVisible()
  peerCare.moveClockTo(id, 'endsAt')
  await page.reload()
  await expect(heard).toBeVisible()
  await expect(page.getByRole('textbox')).toHaveCount(0)
  await expect(handOver).toHaveCount(0)

  expect(await isHeld(host), 'by a word that can still be sent').toBe(true)
  peerCare.changeWindow(id, { status: 'completed' })
  await jumpTo(host, screenOf(id))
  await expect(button(host, 'Send rating')).toBeVisible()
  await expect.poll(() => isHeld(host), 'by a word during care that is over').toBe(false)
  await host.getByRole('textbox').fill('He slept well')
  peerCare.rate(id, 'host', 5)
  await pullToRefresh(host)
  await expect(host.getByRole('alert')).toContainText('What stands here now is not sent yet.')
  await host.getByRole('textbox').clear()
  await expect(said(host, 'You have rated this window.')).toBeVisible()
})

test('a host whose planned time is over still sees whom to call, as long as the care goes on', async ({
  page,
  lab,
}) => {
  const { peerCare, fault } = lab.driver
  const { id } = peerCare.addWindow(MARYAM, NARGES, { status: 'in_progress' })
  const [contact, dose] = [page.getByText('Who to call'), page.getByText(/^Melatonin · 20:30$/)]
  const asOf = page.getByText(/^This is how the card stood on .* at \d\d:\d\d/)
  await openJourney(page, lab, NARGES, screenOf(id))
  await expect(contact).toBeVisible()
  await expect(asOf).toBeHidden()
  peerCare.moveClockTo(id, 'endsAt')
  await pullToRefresh(page)
  await expect(asOf).toBeVisible()
  await expect(dose).toBeVisible()
  await press(page, 'Tell the parent')
  await page.getByRole('textbox').fill('She is asleep')
  await press(page, 'Send')
  await expect(page.getByText(/^Not sent. The care group has closed/)).toBeVisible()
  await press(page, 'Open the care group')
  await expect(messages(page)).toBeVisible()
  fault({ path: '/care-card', answer: { status: 500 } })
  await page.goBack()
  await expect(page.getByRole('main').getByRole('alert')).toBeVisible()
  await expect(contact).toBeVisible()
  await expect(asOf).toBeVisible()
  await expectUsableByEverybody(page)
  expect(await isHeld(page), 'or an update would take it away').toBe(true)

  await page.reload()
  await expect(page.getByText(/^The care card is available from/)).toBeVisible()
  await expect(contact, 'which no device keeps').toBeHidden()
})

test('a host who comes back to a window that does not open sees whom to call', async ({
  page,
  lab,
}) => {
  const { peerCare, fault } = lab.driver
  // The child has come before the hour.
  const { id } = peerCare.addWindow(MARYAM, NARGES, { status: 'confirmed', handover: 'confirmed' })
  const contact = page.getByText('Who to call')
  await openJourney(page, lab, NARGES, screenOf(id))
  const { delay, arrive } = heldAnswer()
  for (const { path, lasts } of [
    { path: new RegExp(`/${id}$`), lasts: { delay } },
    { path: new RegExp(`/${id}$`), lasts: { answer: { status: 500 } } },
    { path: '/care-card', lasts: { delay } },
  ]) {
    await expect(contact).toBeVisible()
    await jumpTo(page, '/settings')
    await expect(contact).toBeHidden()
    fault({ method: 'GET', path, ...lasts })
    await page.goBack()
    await expect(contact).toBeVisible()
    await expect(page.getByText(/^This is how the card stood on/)).toBeVisible()
  }
  arrive()
  await expect(page.getByText('What bothers them')).toBeVisible()
  expect(await isHeld(page)).toBe(false)
  const age = page.getByText(/^This is how the card stood on/)
  await expect(age).toBeHidden()
  await page.clock.fastForward('06:00')
  await expect(age, 'of a card that nobody has read again').toBeVisible()

  await jumpTo(page, '/settings')
  await expect(contact).toBeHidden()
  fault({ path: '/care-card', answer: { status: 500 } })
  await page.goBack()
  await expect(page.getByText('The care card could not be loaded.')).toBeVisible()
  await expect(contact).toBeVisible()
  await press(page, 'Try again')
  await expect(page.getByText('What bothers them')).toBeVisible()

  await jumpTo(page, '/settings')
  await expect(contact).toBeHidden()
  const mendReads = await breakReads(page)
  await page.clock.fastForward('10:00')
  await page.goBack()
  await expect(contact).toBeVisible()
  await mendReads()
})

test('where the assistant is the home, a care group is the one chat that opens', async ({
  page,
  lab,
}) => {
  lab.configure({ switches: { assistantShell: true } })
  const { id } = lab.driver.peerCare.addWindow(ELHAM, SHIRIN, { status: 'in_progress' })
  await openJourney(page, lab, ELHAM, screenOf(id))
  await press(page, 'Open the care group')
  await write(page, 'Is she asleep?')
  await expect(messages(page).getByText('Is she asleep?')).toBeVisible()
  await expect(page.getByRole('img', { name: 'Sent' })).toBeVisible()
  await expectUsableByEverybody(page)
  await press(page, 'Back')
  await expect(status(page)).toContainText('In progress')
  await jumpTo(page, `/chat/${encodeURIComponent(lab.driver.direct(ELHAM, MARYAM))}`)
  await expect(page).toHaveURL('/')
})

test('who has paid is not asked for the money again while the bank is late', async ({
  page,
  lab,
}) => {
  const { peerCare, bank } = lab.driver
  const { id } = peerCare.addWindow(MARYAM, SHIRIN, { status: 'awaiting_payment' })
  const pay = page.getByRole('link', { name: /^Pay/ })
  await openJourney(page, lab, MARYAM, screenOf(id))
  await expect(pay).toBeVisible()
  // An address proves no payment.
  await page.goto(`${screenOf(id)}&order=made-up&result=paid`)
  const opened = page.waitForEvent('popup')
  await page.getByRole('link', { name: 'Go to payment' }).click()
  await expect(button(await opened, 'Pay')).toBeVisible()
  bank.confirmLate(MARYAM)
  // Signed out at the bank, and in again: that leads back to the window.
  await page.evaluate(() => localStorage.removeItem('quorel_token'))
  await page.goto(bank.pay(MARYAM))
  await expect(page).toHaveURL('/login')
  await signedIn(await opened, lab, MARYAM)
  await expect(page.getByText(/^The payment isn't confirmed yet/)).toBeVisible()
  await expect(pay).toBeHidden()
  await expectUsableByEverybody(page)
  bank.confirm()
  await press(page, 'I have paid — check')
  await expect(status(page)).toContainText('Confirmed')
})

test('a problem reaches support once, until a week after the end', async ({ page, lab }) => {
  const { peerCare, fault, ticketsOf } = lab.driver
  const { id } = peerCare.addWindow(ELHAM, SHIRIN, { status: 'in_progress' })
  const old = peerCare.addWindow(ELHAM, SHIRIN, { status: 'completed', startsInHours: -8 * 24 })
  const reports = sentTo(page, /^POST .*support\/tickets$/)
  const sheet = page.getByRole('dialog')
  const send = button(page, 'Send to support')
  lab.configure({ switches: { assistantShell: true } })
  fault({ path: '/compatibility', answer: { status: 500 } })
  await openJourney(page, lab, ELHAM, screenOf(id))
  await expect(status(page)).toContainText('In progress')

  // The notice goes with the first tap, and what stood below it slides under the second.
  const acts = sentTo(page, /^POST .*care-windows\/[^/]+:/)
  const halves = [button(page, 'Try again'), button(page, 'Mark as done')]
  await page.evaluate(
    (buttons) => {
      const tap = { bubbles: true, cancelable: true, detail: 1 }
      for (const one of buttons) one?.dispatchEvent(new MouseEvent('click', tap))
    },
    await Promise.all(halves.map((one) => one.elementHandle())),
  )
  await expect(page.getByText('is sensitive to loud sounds')).toBeVisible()
  expect(acts).toEqual([])

  await press(page, 'Something gone wrong?')
  await expect(button(page, 'Close')).toBeFocused()
  await expect(send).toBeDisabled()
  await button(page, 'I cannot reach the host').click()
  await sheet.getByRole('textbox').fill(' Since noon ')
  await page.mouse.click(200, 5)
  await expect(sheet.getByRole('textbox'), 'after a tap beside it').toHaveValue(' Since noon ')
  await page.keyboard.press('Escape')
  await press(page, 'Something gone wrong?')
  await expect(sheet.getByRole('textbox'), 'once it was closed').toHaveValue('')
  await expect(send).toBeDisabled()
  await button(page, 'I cannot reach the host').click()
  await sheet.getByRole('textbox').fill(' Since noon ')
  await expectUsableByEverybody(page)
  fault({ method: 'POST', path: '/support/tickets', lose: 'answer' })
  await doubleTap(send)
  await expect(sheet).toContainText('Support has it')
  expect(reports).toEqual([
    {
      category: 'safety',
      subject: 'Lumeth — I cannot reach the host',
      body: 'I cannot reach the host\n\nSince noon',
      locale: 'en',
      context: { kind: 'care_window', ref: id },
    },
  ])
  await page.keyboard.press('Escape')

  await press(page, 'Something gone wrong?')
  await button(page, 'I cannot reach the host').click()
  await sheet.getByRole('textbox').fill('Since noon')
  lab.driver.setSupportReachable(false)
  await press(page, 'Send to support')
  await expect(sheet.getByRole('alert')).toContainText('Support is not available')
  lab.driver.setSupportReachable(true)
  fault({ method: 'POST', path: '/support/tickets', lose: 'request' })
  await send.click()
  await expect(sheet.getByRole('alert'), 'the first report is not this one').toContainText(
    "We can't tell yet",
  )
  await send.click()
  await press(page, 'Open the conversation')
  await expect(page).toHaveURL(/\/support/)
  await expect(page.getByText('Since noon')).toBeVisible()
  expect(ticketsOf(ELHAM)).toHaveLength(2)

  await jumpTo(page, screenOf(old.id))
  await expect(status(page)).toContainText('Completed')
  await expect(button(page, 'Something gone wrong?')).toHaveCount(0)
})

test('a link leads to a window, and back leads through the lists', async ({ page, lab }) => {
  const { peerCare, fault } = lab.driver
  const unpaid = peerCare.addWindow(ELHAM, SHIRIN, { status: 'awaiting_payment' })
  const pay = page.getByRole('link', { name: /^Pay/ })
  await openJourney(page, lab, ELHAM, screenOf(unpaid.id))
  await expect(pay).toBeVisible()
  await expectUsableByEverybody(page)
  fault({ path: unpaid.id, answer: { status: 500 } })
  await pullToRefresh(page)
  await expect(pay).toBeVisible()

  const payment = { status: 'pending', paymentUrl: 'javascript:alert(1)' }
  fault({ path: unpaid.id, answer: { status: 200, body: { ...unpaid, payment } } })
  await page.reload()
  await expect(page.getByText('Payment not completed yet.')).toBeVisible()
  await expect(pay).toHaveCount(0)

  const answer = holdAnswer(lab, 'GET', '/care-windows')
  await press(page, 'Back')
  await expect(page.getByRole('status', { name: 'Looking nearby…' })).toBeVisible()
  answer()
  await expect(page.getByRole('region', { name: 'As host' })).toHaveCount(0)
  const row = page.getByRole('region', { name: 'For my child' }).getByRole('button')
  await expect(row).toHaveAccessibleName(/^with .+, \d\d:\d\d–\d\d:\d\d, Awaiting payment$/)
  await expectUsableByEverybody(page)
  await press(page, 'Back')
  fault({ path: '/care-windows', answer: { status: 500 } })
  await press(page, 'Care windows')
  await press(page, 'Try again')
  fault({ path: unpaid.id, answer: { status: 500 } })
  await row.press('Enter')
  await expect(page.getByRole('alert')).toHaveText('This window could not be loaded.')
  await press(page, 'Try again')
  await expect(pay).toBeVisible()
  await page.goBack()
  await expect(row).toBeVisible()
  await page.goBack()
  await expect(button(page, 'Turn Lumeth off')).toBeVisible()

  fault({ path: `/hosts/${unpaid.hostUid}`, answer: { status: 500 } })
  await jumpTo(page, `${AREA}&view=careRequest&uid=${unpaid.hostUid}`)
  await press(page, 'Try again')
  await page.getByRole('button', { name: /^Date/ }).press('Enter')
  await button(page, 'Next month').click()
  await button(page, '12').click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  const { delay, arrive } = heldAnswer()
  const paused = { status: 422, body: { code: 'host_paused' } }
  fault({ method: 'POST', path: '/care-windows', delay, answer: paused })
  await press(page, 'Send request')
  await expect(button(page, 'Sending…')).toBeVisible()
  await press(page, 'Medication')
  await expect(button(page, 'Medication'), 'on its way').toHaveAttribute('aria-pressed', 'true')
  await page.goBack()
  await expect(button(page, 'Turn Lumeth off')).toBeVisible()
  arrive()
  await expect(page.getByText(/^Request care.*: The host is not taking requests/)).toBeVisible()
  await jumpTo(page, `${AREA}&view=careRequest&uid=${unpaid.hostUid}`)
  await expect(page.getByRole('button', { name: /^Date/ }), 'still filled in').toContainText('12')
})
