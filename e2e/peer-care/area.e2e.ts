/*
 * Drives the neighbourhood area of the app in a browser against the lab's service: joining by list
 * or map, moving, leaving, connecting with a family, and what becomes of lost or late answers. A
 * test seeds the service through `lab.driver`, arms a fault or holds an answer before the action
 * that meets it, acts on the page, and compares the screen with what the service has stored. The
 * lists from `sentTo` fill up while the page works, so they are started before the requests they
 * should record.
 */
import type { Page } from '@playwright/test'
import { ELHAM, MARYAM, NEIGHBOURS } from '../../services/testing/people.ts'
import { button, holdAnswer, openJourney, pullToRefresh } from '../journey/home-steps.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { doubleTap } from '../shared/double-tap.ts'
import { expect, signedIn, test } from '../shared/fixtures.ts'
import { AREA, sentTo } from './peer-steps.ts'

const NEARBY = '/v1/lumeth/nearby'

const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true })
const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true })
const family = (page: Page, name: string) => page.getByRole('article', { name })

test('a family opts in by its neighbourhood, and fills in what is missing', async ({
  page,
  lab,
}) => {
  const { peerCare } = lab.driver
  // Matches the code of the map as well as its tiles. It is still empty at the end, so choosing
  // from the list must load nothing of the map.
  const maps = sentTo(page, /MapPin|tiles/)
  await signedIn(page, lab, ELHAM)
  await page.goto('/journey')
  await tab(page, 'لومث').click()
  await expect(button(page, 'ادامه و انتخاب محله')).toBeDisabled()
  await page.getByRole('checkbox').check()
  await expectUsableByEverybody(page)
  await button(page, 'ادامه و انتخاب محله').click()
  // Typed with the Arabic kaf and yeh and without a joiner, while the button below has the Persian
  // letters with one. The search must treat both spellings as equal.
  await page.getByLabel('جست‌وجوی محله').fill('كريمخان')
  await expect(button(page, 'ونک')).toHaveCount(0)
  await button(page, 'کریم‌خان').click()
  await expectUsableByEverybody(page)

  // A fault without `times` is used up by one request, so this press fails and the next goes
  // through. In between the service must hold no place for the family.
  lab.driver.fault({ method: 'PUT', path: /\/lumeth$/, answer: { status: 500 } })
  await button(page, 'ذخیره و روشن کردن لومث').click()
  await expect(page.getByRole('alert')).toHaveText('هنوز معلوم نیست انجام شده است یا نه.')
  expect(peerCare.placeOf(ELHAM), 'of a family that has not joined').toBeUndefined()
  await button(page, 'ذخیره و روشن کردن لومث').click()
  await expect(heading(page, 'چیزی نمانده است')).toBeVisible()
  expect(peerCare.placeOf(ELHAM)).toMatchObject({ neighbourhoodKey: 'karimkhan' })

  // The answer could come before a later statement runs, so the wait begins ahead of the press.
  // The 409 comes from gaps in the child's profile; once `fillProfile` has closed them, going back
  // shows the list.
  const refused = page.waitForResponse(/\/nearby/)
  await button(page, 'دیدن خانواده‌های نزدیک').click()
  expect((await refused).status()).toBe(409)
  await page.getByRole('button', { name: /^چه چیزی آزارش می‌دهد/ }).click()
  await expect(page).toHaveURL('/journey?section=bothers')
  await expect(button(page, 'صدای بلند')).toBeVisible()
  peerCare.fillProfile(ELHAM)
  await page.goBack()
  await expect(family(page, 'شیرین')).toContainText('ساعتی ۱۲۰٬۰۰۰ تومان')
  await expectUsableByEverybody(page)
  // One step back from the list reaches the child's page, so consent and the choice of a
  // neighbourhood must leave no history entries in between.
  await page.goBack()
  await expect(tab(page, 'صفحهٔ فرزندم')).toHaveAttribute('aria-selected', 'true')
  expect(maps).toEqual([])
})

test('a family opts in on the map, moves, and turns it all off', async ({ page, lab, context }) => {
  const { peerCare } = lab.driver
  peerCare.fillProfile(ELHAM)
  const places = sentTo(page, /^PUT .*\/location$/)
  const map = page.getByRole('application', { name: 'Pin on the map' })
  const pin = page.getByRole('button', { name: /^Drag the pin/ })
  const save = button(page, 'Save and turn Lumeth on')
  await openJourney(page, lab, ELHAM, `${AREA}&view=requests`)
  await page.getByRole('checkbox').check()
  await button(page, 'Continue to address').click()
  await button(page, 'ونک').click()

  // Tiles are blocked before the map is first opened, and saving stays disabled while it cannot
  // load. After `unroute`, leaving the tab and coming back makes the map load anew.
  await page.route('**/api/tiles/**', (route) => route.abort())
  await tab(page, 'Pin on the map').click()
  await expect(page.getByRole('alert')).toContainText('The map could not be loaded.')
  await expect(save).toBeDisabled()
  await page.unroute('**/api/tiles/**')
  await tab(page, 'Choose the neighbourhood').click()
  await tab(page, 'Pin on the map').click()
  await expect(map).toContainText('© OpenStreetMap contributors')
  await expect(save).toBeEnabled()

  // An empty grant makes the browser refuse the location instead of asking, which leads the page
  // to its message for a denied permission.
  await context.grantPermissions([])
  await button(page, 'Use my location').click()
  await expect(page.getByText('Location permission was not given.')).toBeVisible()
  await expectUsableByEverybody(page)
  // `dispatchEvent` runs the listeners before it returns, so `hasRisen` is settled by the next
  // line. A plain `Event` has no `touches`; the empty list is there for handlers that read its
  // length.
  const reachesPage = await map.evaluate((box) => {
    let hasRisen = false
    box.closest('main')?.addEventListener('touchstart', () => (hasRisen = true), { once: true })
    box.dispatchEvent(Object.assign(new Event('touchstart', { bubbles: true }), { touches: [] }))
    return hasRisen
  })
  expect(reachesPage, 'where it would start a pull to refresh').toBe(false)

  // North by a tap, east by a key; a look at the list loses neither.
  const { width = 0 } = (await map.boundingBox()) ?? {}
  // Half the width keeps the longitude as it is, and 40 pixels below the top edge lies above the
  // middle, which is north.
  await map.click({ position: { x: width / 2, y: 40 } })
  for (const _press of [1, 2]) await pin.press('ArrowRight')
  await tab(page, 'Choose the neighbourhood').click()
  await tab(page, 'Pin on the map').click()
  await expect(pin).toBeVisible()
  lab.driver.fault({ method: 'PUT', path: /\/lumeth$/, lose: 'answer' })
  // Once more at the very moment at which the button is free again, before the list is drawn.
  await save.evaluate((free: HTMLElement) => {
    // `ariaBusy` is null once the attribute is gone and a string while it is there, so the click
    // falls on its removal. The observer's callback runs as a microtask, before the next paint.
    const tapAgain = () => free.ariaBusy || free.click()
    new MutationObserver(tapAgain).observe(free, { attributeFilter: ['aria-busy'] })
  })
  await doubleTap(save)
  await expect(page.getByText('Lumeth is on.')).toBeVisible()
  await expect(page).toHaveURL(AREA)
  // A double tap, a lost answer and the tap on release together send one position. Two digits in
  // `closeTo` allow a difference below 0.005, so latitudes between 35.709 and 35.719 pass.
  expect(places).toEqual([{ lat: expect.closeTo(35.714, 2), lng: expect.closeTo(51.4, 2) }])

  const home = { latitude: 35.80512, longitude: 51.43034 }
  // The refusal left by the empty grant is cleared first, and the position is set before the page
  // asks for it.
  await context.clearPermissions()
  await context.grantPermissions(['geolocation'])
  await context.setGeolocation(home)
  await button(page, 'Change neighbourhood').click()
  await tab(page, 'Pin on the map').click()
  await button(page, 'Use my location').click()
  await expect(map.locator('img[src*="/tiles/15/"]').first()).toBeAttached()
  await button(page, 'Save neighbourhood').click()
  await expect(heading(page, 'Nearby families')).toBeVisible()
  // Compared exactly: a position from the device goes out with its five decimals, unrounded.
  expect(places[1]).toEqual({ lat: home.latitude, lng: home.longitude })

  // Focus lands on the answer that changes nothing, so a second Enter pressed by habit keeps
  // Lumeth on.
  await button(page, 'Turn Lumeth off').press('Enter')
  await expect(button(page, 'Keep it on')).toBeFocused()
  // Turning off uses a PUT to the same path as turning on. After the unclear answer the question
  // stays open for another press, and success removes the stored place as well.
  lab.driver.fault({ method: 'PUT', path: /\/lumeth$/, answer: { status: 500 } })
  await button(page, 'Turn off').press('Enter')
  await expect(page.getByText(/We can't tell yet/)).toBeVisible()
  await button(page, 'Turn off').press('Enter')
  await expect(heading(page, 'Families like yours, nearby')).toBeVisible()
  expect(peerCare.placeOf(ELHAM)).toBeUndefined()
  await button(page, 'Not now').click()
  await expect(page).toHaveURL('/journey')
})

test('two families connect, read a profile and talk', async ({ page, lab, openDevice }) => {
  const { peerCare } = lab.driver
  const choices = { likes: ['trains'], watch_out: ['seizures'] }
  // A connected family gets to read the first of these and not the second; both are checked on the
  // profile further down.
  peerCare.family(ELHAM, { neighbourhood: 'vanak', choices })
  const requests = sentTo(page, /^POST .*\/connections$/)
  await openJourney(page, lab, MARYAM, AREA)
  const elham = family(page, 'الهام')
  lab.driver.fault({ method: 'POST', path: '/v1/lumeth/connections', lose: 'answer' })
  // Focus is put on the button so that the check after the double tap can show that it stays
  // inside the card when `Connect` gives way to `Requested`.
  await elham.getByRole('button', { name: 'Connect' }).focus()
  await doubleTap(elham.getByRole('button', { name: 'Connect' }))
  await expect(elham.locator(':focus')).toHaveText('Requested')

  const other = await openDevice()
  const answers = sentTo(other, /:(accept|decline)$/)
  await openJourney(other, lab, ELHAM, AREA)
  await button(other, 'Requests').click()
  await expect(heading(other, 'Waiting for your answer')).toBeVisible()
  await expect(other.getByRole('tablist')).toHaveCount(0)
  await expect(family(other, 'مریم')).toContainText('waiting')
  await family(other, 'مریم')
    .getByRole('button')
    .evaluateAll((both: HTMLElement[]) => {
      // Both buttons are clicked within one script run, closer together than two taps could be.
      // The first click wins and the second must send nothing; `answers` counts accepting and
      // declining alike.
      for (const answer of both) answer.click()
    })
  await expect(family(other, 'مریم')).toContainText('accepted')
  expect([requests.length, answers.length]).toEqual([1, 1])

  await pullToRefresh(page, `**${NEARBY}*`)
  await elham.getByRole('button', { name: 'See their profile' }).click()
  await expect(page.getByRole('heading', { name: /آراد.'s profile/ })).toBeVisible()
  await expect(page.getByRole('main')).toContainText('Trains')
  await expect(page.getByRole('main')).not.toContainText('seizures')
  await expectUsableByEverybody(page)
  const profile = page.url()
  await button(page, 'Back').click()
  await elham.getByRole('button', { name: 'Open chat' }).click()
  await expect(page).toHaveURL(/\/chat\/c:/)
  await expect(page.getByRole('log', { name: /الهام/ })).toBeVisible()

  // The address was noted while the two were connected. Once one side has left, opening it
  // directly must be refused too.
  peerCare.optOut(ELHAM)
  await page.goto(profile)
  await expect(page.getByRole('alert')).toHaveText('You are not connected with this family.')
})

test('the list tells what it knows, and leads to no chat that cannot be opened', async ({
  page,
  lab,
}) => {
  lab.configure({ switches: { assistantShell: true } })
  lab.driver.fault({ method: 'GET', path: /\/lumeth$/, answer: { status: 500 } })
  await openJourney(page, lab, MARYAM, AREA)
  await expect(page.getByRole('alert')).toHaveText('Lumeth could not be loaded.')
  await button(page, 'Try again').click()
  // An array demands exactly these buttons in this order, so a button for the chat would fail
  // here.
  await expect(family(page, 'شیرین').getByRole('button')).toHaveText([
    'See their profile',
    'Host page',
  ])
  await expect(family(page, 'شیرین')).toContainText('Both children are the same age')
  await expect(page.getByRole('heading', { level: 3 }).first()).toHaveText('Same neighbourhood')

  // The first failure meets the refresh, the second the filter. A failed refresh keeps the six
  // rows, which still fit the question; a failed change of filter empties the list, because the
  // old rows would answer a different one.
  lab.driver.fault({ path: NEARBY, answer: { status: 500 }, times: 2 })
  await pullToRefresh(page, `**${NEARBY}*`)
  await expect(page.getByRole('alert')).toHaveText('The list could not be loaded.')
  await expect(page.getByRole('article')).toHaveCount(6)
  const failed = page.waitForResponse(/hostsOnly=true/)
  await button(page, 'Hosts only').click()
  await failed
  await expect(page.getByRole('article')).toHaveCount(0)
  await button(page, 'Try again').click()
  await expect(page.getByRole('article')).toHaveCount(3)

  // While the answer is held, the filter already shows its new state and the three old rows stay
  // in view.
  const arrive = holdAnswer(lab, 'GET', NEARBY)
  await button(page, 'Hosts only').click()
  await expect(button(page, 'Hosts only')).toHaveAttribute('aria-pressed', 'false')
  await expect(page.getByRole('article')).toHaveCount(3)
  arrive()
  await family(page, 'بابک').getByRole('button', { name: 'Decline' }).click()
  await expect(family(page, 'بابک').getByRole('button')).toHaveText(['Connect'])
  expect(lab.driver.peerCare.linkBetween(MARYAM, NEIGHBOURS.BABAK)?.status).toBe('declined')

  await button(page, 'Requests').click()
  await expect(family(page, 'بابک')).toContainText('declined')
  await expectUsableByEverybody(page)
  await page.goBack()
  await expect(heading(page, 'Same neighbourhood')).toBeVisible()

  // The other parent has turned it off. What was agreed on, and paid for, is still there.
  lab.driver.peerCare.optOut(MARYAM)
  await pullToRefresh(page, `**${NEARBY}*`)
  const intro = heading(page, 'Families like yours, nearby')
  await expect(intro).toBeVisible()
  await expectUsableByEverybody(page)
  await button(page, 'Care windows').click()
  await page.getByRole('region', { name: 'For my child' }).getByRole('button').first().click()
  const status = page.getByTestId('care-window-status')
  await expect(status).toBeVisible()
  // After a reload the open window has to be found from the address, and Back must still lead out
  // step by step.
  await page.reload()
  await expect(status).toBeVisible()
  await button(page, 'Back').click()
  await expect(heading(page, 'For my child')).toBeVisible()
  await button(page, 'Back').press('Enter')
  await expect(intro).toBeVisible()
})

test('the area is remembered while it is offered, and gone when it is not', async ({
  page,
  lab,
}) => {
  // The code of the area is fetched when its tab is opened. The check waits for `Photos`, since an
  // empty list would say little before the home page is drawn.
  const fetched = sentTo(page, /LumethArea/)
  await openJourney(page, lab, NEIGHBOURS.FARIBA)
  await expect(page.getByRole('region', { name: 'Photos' })).toBeVisible()
  expect(fetched).toEqual([])
  await tab(page, 'Lumeth').click()
  await expect(page.getByText('the circle was widened to 25 km.')).toBeVisible()
  await page.goto('/journey')
  await expect(page).toHaveURL(AREA)
  await expect(heading(page, 'Nearby families')).toBeVisible()

  // With the switch off, the remembered area and its direct address both give way to the home
  // page, and the income page is gone as well.
  lab.configure({ switches: { lumeth: false } })
  await page.goto(`${AREA}&view=requests`)
  await expect(page).toHaveURL('/journey')
  await expect(page.getByRole('region', { name: 'Photos' })).toBeVisible()
  await expect(page.getByRole('tablist').or(page.getByText('Care history'))).toHaveCount(0)
  await page.goto('/settings/income')
  await expect(page.getByText('This page could not be found')).toBeVisible()
})

test('an address that arrives late is kept of no family that takes no part', async ({
  page,
  lab,
}) => {
  const { peerCare } = lab.driver
  peerCare.fillProfile(ELHAM)
  const alert = page.getByRole('alert')
  await openJourney(page, lab, ELHAM, AREA)
  await page.getByRole('checkbox').check()
  await button(page, 'Continue to address').click()
  await button(page, 'ونک').click()
  lab.driver.fault({ method: 'PUT', path: '/location', answer: { status: 504 } })
  // Takes the first PUT, the one with the address, which the 504 kept from the service. Fetching
  // it again below repeats its method, headers and body, as if it had arrived late.
  const joining = page.waitForRequest((one) => one.method() === 'PUT')
  await button(page, 'Save and turn Lumeth on').press('Enter')
  await expect(alert).toContainText("We can't tell yet")
  await page.request.fetch(await joining)
  expect(peerCare.placeOf(ELHAM)).toBeDefined()
  // Moves the page's clock by 121 seconds without waiting. By then the page has given up on
  // joining, and the address that slipped in has to be removed from the service again.
  await page.clock.fastForward(121_000)
  await expect(alert).toHaveText('The address was not saved. Nothing changed.')
  expect(peerCare.placeOf(ELHAM)).toBeUndefined()
  await button(page, 'Save and turn Lumeth on').press('Enter')
  await expect(heading(page, 'Nearby families')).toBeVisible()

  // Now it moves, on a slow line, and withdraws before that has arrived.
  const { promise, resolve: letThrough } = Promise.withResolvers<void>()
  // Holds the new address between page and service until `letThrough` is called, so that the
  // withdrawal overtakes it.
  await page.route(/\/location$/, async (route) => {
    await promise
    await route.continue()
  })
  await button(page, 'Change neighbourhood').press('Enter')
  await button(page, 'ونک').click()
  await button(page, 'Save neighbourhood').press('Enter')
  await button(page, 'Back').press('Enter')
  await button(page, 'Turn Lumeth off').press('Enter')
  await button(page, 'Turn off').press('Enter')
  await expect(heading(page, 'Families like yours, nearby')).toBeVisible()
  // The page has to follow the late PUT with a DELETE, or the service would keep an address of a
  // family that has left. The wait starts before the PUT is released.
  const deleted = page.waitForResponse((one) => one.request().method() === 'DELETE')
  letThrough()
  await deleted
  expect(peerCare.placeOf(ELHAM)).toBeUndefined()
  await page.reload()
  await expect(heading(page, 'Families like yours, nearby')).toBeVisible()
  await expect(page.getByText('Neighbourhood saved.')).toHaveCount(0)
})
