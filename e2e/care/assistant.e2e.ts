import type { Page } from '@playwright/test'
import { ELHAM, MARYAM, REZA } from '../../services/testing/people.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { composer, messages, write } from '../shared/chat-steps.ts'
import { doubleTap } from '../shared/double-tap.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { jumpTo } from '../shared/jump.ts'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const row = (page: Page, name: string) =>
  page.getByRole('main').getByRole('button', { name: new RegExp(`^${name}`) })
const title = (page: Page) => page.getByTestId('app-bar').getByRole('heading')
const tab = (page: Page, name: string) => page.getByTestId('tab-bar').getByText(name)
const DOWN = { times: 2, answer: { status: 503 } }

const WORDS = {
  fa: {
    brand: 'کورل',
    accept: 'پذیرفتن و شروع',
    unread: '۱ پیام نخوانده',
    chip: 'گفت‌وگو دربارهٔ',
    back: 'بازگشت به گفت‌وگوها',
    question: 'مراجعان من',
    send: 'ارسال پیام',
    menu: 'منو',
    chat: 'گفت‌وگو',
    offRow: 'خاموش کردن دستیار',
    off: 'خاموش کردن',
    isOff: 'کورل خاموش شد.',
  },
  en: {
    brand: 'Quorel',
    accept: 'Accept and start',
    unread: '1 unread',
    chip: 'Chat about',
    back: 'Back to conversations',
    question: 'My clients',
    send: 'Send message',
    menu: 'Menu',
    chat: 'Chat',
    offRow: 'Turn the assistant off',
    off: 'Turn off',
    isOff: 'Quorel is turned off.',
  },
}

for (const [language, words] of Object.entries(WORDS)) {
  test(`a practitioner accepts the assistant, asks it, and turns it off (${language})`, async ({
    page,
    lab,
  }) => {
    // Both languages draw the same elements.
    const checkUsability = async () => language === 'fa' && expectUsableByEverybody(page)
    lab.driver.setPractitionerConsent(ELHAM, false)
    await inLanguage(page, language)
    await signedIn(page, lab, ELHAM, 'practitioner')
    await page.goto('/practitioner/chat')
    await expect(button(page, words.accept)).toBeVisible()
    await checkUsability()
    await button(page, words.accept).click()
    await expect(row(page, 'نیکا').getByRole('img', { name: words.unread })).toBeVisible()
    await expect(row(page, words.brand)).not.toContainText('OPEN-')
    await checkUsability()

    const chips = messages(page).getByRole('button', { name: words.chip })
    await row(page, words.brand).click()
    await expect(chips).toHaveText([/نیکا/, /کیان/])
    await chips.first().click()
    await expect(title(page)).toHaveText('نیکا')
    await expect(messages(page).getByText('با سه حلقه شروع کنید')).toBeVisible()
    await button(page, words.back).click()
    await expect(row(page, 'نیکا')).toBeVisible()
    await expect(page.getByRole('img', { name: words.unread })).toBeHidden()

    await row(page, 'یاسمن').scrollIntoViewIfNeeded()
    const scrolled = () => page.getByRole('main').evaluate((list) => list.scrollTop)
    const place = await scrolled()
    expect(place).toBeGreaterThan(0)
    const rows = page.getByRole('main').getByRole('button')
    const names = () =>
      rows.evaluateAll((all) => all.map((each) => each.querySelector('bdi')?.textContent))
    const order = await names()
    await row(page, 'یاسمن').click()
    await composer(page).fill(words.question)
    await button(page, words.send).click()
    await expect(chips, 'of four that are named').toHaveCount(3)
    await expect(messages(page)).not.toContainText('OPEN-')
    await checkUsability()
    const chosen = await chips.last().innerText()
    await chips.last().click()
    await expect(title(page)).toHaveText(/\u2068(.+)\u2069/.exec(chosen)?.[1] ?? 'a name')
    await button(page, words.back).click()
    await expect(row(page, 'یاسمن')).toContainText('امیرعلی')
    expect(await names(), 'nobody moves from under a finger').toEqual(order)
    await expect.poll(scrolled).toBe(place)

    await tab(page, words.menu).click()
    await row(page, words.offRow).click()
    await button(page, words.off).click()
    await expect(page.getByText(words.isOff)).toBeVisible()
    await expect(row(page, words.offRow)).toBeHidden()
    await tab(page, words.chat).click()
    await expect(button(page, words.accept)).toBeVisible()
  })
}

test('what could not be read is neither a missing consent nor a missing thread', async ({
  page,
  lab,
}) => {
  const failed = page.getByRole('alert').filter({ hasText: "couldn't be loaded" })
  const notFound = page.getByText('This conversation was not found.')
  const [former] = lab.driver.care.clientsOf(ELHAM, 'ended')
  await inLanguage(page, 'en')
  await signedIn(page, lab, ELHAM, 'practitioner')
  lab.driver.fault({ path: '/practitioner/me/consent', ...DOWN })
  lab.driver.fault({ path: '/v1/profiles', ...DOWN })
  lab.driver.fault({ path: '/practitioner/care-connections', ...DOWN })
  lab.driver.fault({ path: '/chat-v2/practitioner-assistant', ...DOWN })
  await page.goto(`/practitioner/chat/${encodeURIComponent(former?.childRef ?? '')}`)
  for (const next of ['/v1/profiles', '/care-connections', '/chat-v2/practitioner-assistant']) {
    await expect(failed).toBeVisible()
    const asked = page.waitForResponse((answer) => answer.url().includes(next))
    await button(page, 'Try again').click()
    await asked
  }
  await button(page, 'Look again').click()
  await expect(messages(page).getByText('زیپ کاپشن')).toBeVisible()
  await expect(page.getByTestId('app-bar')).toContainText('Access ended')

  // Reading again what is known already takes neither the conversation nor the draft away.
  await composer(page).fill('Half a question')
  lab.driver.fault({ path: '/practitioner/me/consent', ...DOWN })
  lab.driver.fault({ path: '/v1/profiles', ...DOWN })
  let refusals = 0
  page.on('response', (answer) => {
    if (answer.status() === 503) refusals++
  })
  await page.clock.fastForward(61_000)
  await page.evaluate(() => dispatchEvent(new Event('visibilitychange')))
  await expect.poll(() => refusals).toBe(4)
  await expect(composer(page)).toHaveValue('Half a question')

  await page.goto('/practitioner/chat/journey:nobody')
  await expect(notFound).toBeVisible()
  await page.getByRole('main').getByRole('button', { name: 'Back to conversations' }).click()
  await page.getByRole('searchbox').fill('nobody')
  await expect(page.getByText('No client by that name.')).toBeVisible()
  await expect(row(page, 'Quorel')).toBeVisible()
  await expect(row(page, 'نیکا')).toBeHidden()
  await button(page, 'Clear search').click()
  await expect(row(page, 'نیکا')).toBeVisible()
})

test('a conversation about a child stays open when the access ends', async ({ page, lab }) => {
  const { profileId } = lab.driver.growth(MARYAM)
  await inLanguage(page, 'en')
  await signedIn(page, lab, ELHAM, 'practitioner')
  await page.goto(`/practitioner/clients/${profileId}`)
  const ask = row(page, 'Ask Quorel about')
  await ask.click()
  await expect(messages(page).getByText('با سه حلقه شروع کنید')).toBeVisible()
  await composer(page).fill('Half a question')
  await page.goBack()
  await expect(ask).toBeVisible()
  lab.driver.care.revoke(ELHAM, MARYAM)
  await ask.click()
  await expect(page.getByTestId('app-bar')).toContainText('Access ended')
  await expect(messages(page).getByText('با سه حلقه شروع کنید')).toBeVisible()
  await expect(composer(page)).toHaveValue('Half a question')
})

test('a first client is found at once, and an action is confirmed once', async ({ page, lab }) => {
  await inLanguage(page, 'en')
  await signedIn(page, lab, REZA, 'practitioner')
  lab.driver.fault({ path: '/practitioner/me/consent', answer: { status: 404 } })
  await page.goto('/practitioner/chat')
  await expect(page.getByText('is not available on your account yet')).toBeVisible()
  await tab(page, 'Clients').click()
  await expect(title(page)).toHaveText('Clients')
  await page.goBack()
  await expect(button(page, 'Accept and start')).toBeVisible()
  lab.driver.fault({ method: 'PUT', path: '/me/consent', lose: 'request' })
  lab.driver.fault({ method: 'GET', path: '/me/consent', answer: { status: 500 } })
  await button(page, 'Accept and start').click()
  await expect(page.getByRole('alert')).toContainText("We can't tell yet")
  lab.driver.fault({ method: 'PUT', path: '/me/consent', answer: { status: 403, body: {} } })
  await button(page, 'Accept and start').click()
  await expect(page.getByRole('alert')).toHaveText('That did not save. Try again.')
  lab.driver.fault({ method: 'PUT', path: '/me/consent', lose: 'answer' })
  await button(page, 'Accept and start').press('Enter')
  await expect(page.getByText('No family is connected to you yet')).toBeVisible()

  // The list that the page keeps is still fresh, and lacks the child.
  const { profileId } = lab.driver.care.connect(REZA, MARYAM)
  await jumpTo(page, `/practitioner/chat/${profileId}`)
  await expect(title(page)).toHaveText('نیکا')

  await write(page, 'Where is support?')
  await expect(messages(page).getByText('You can write to support')).toBeVisible()
  await expect(button(page, 'Yes, open it'), 'pages are offered to families').toHaveCount(0)
  await write(page, 'Please remind me')
  await doubleTap(button(page, 'Confirm'))
  await expect(messages(page).getByText('انجام شد؛')).toBeVisible()
  await expect(messages(page).getByText('بله', { exact: true })).toHaveCount(1)

  await write(page, 'Write a report')
  await expect(messages(page).getByText('Thinking…')).toBeVisible()
  await page.clock.fastForward(50_000)
  await expect(messages(page).getByText('This one is taking a while')).toBeVisible()
  await page.clock.fastForward(46_000)
  await expect(messages(page).getByText('Thinking…')).toBeHidden()
})
