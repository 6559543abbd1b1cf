import { gzipSync } from 'node:zlib'
import type { Page, Response } from '@playwright/test'
import { ELHAM, HAMID, MARYAM } from '../../services/testing/people.ts'
import { expect, signedIn, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'
import { expectAt, openPhoneStep } from '../shared/sign-in-steps.ts'

const HEAVY_LIBRARY = /\/(hls|wavesurfer|leaflet|uqr|mediasoup)\b/
const REGISTRATION = ['AccountSetupScreen', 'PersonaSetupScreen']
const SELDOM = [
  ...REGISTRATION,
  'RoomManagePage',
  'LiveEventStagePage',
  'LegalDocumentPage',
  'KitPage',
]
const NOT_LOADED = 'نتوانستیم این را بارگذاری کنیم'
const CHAT = ['ChatLayoutPage', 'ChatPage']

/** Notes the files of the client that a page fetches. A chunk is named after its main source file. */
function watchFiles(page: Page, address: string) {
  const answers: Response[] = []
  let asked = 0
  const isFile = (url: string) => url.startsWith(address) && !url.includes('?')
  page.on('request', (request) => (asked += Number(isFile(request.url()))))
  page.on('response', (answer) => isFile(answer.url()) && answers.push(answer))
  const paths = () => answers.map((answer) => new URL(answer.url()).pathname)
  const chunks = () => paths().flatMap((path) => /^\/assets\/(.+)-.{8}\.js$/.exec(path)?.[1] ?? [])

  return {
    paths,
    /** Those of these chunks that were fetched, in the order in which they came. */
    among: (...names: string[]) => chunks().filter((name) => names.includes(name)),

    /** The background has had several idle moments, and has used none. */
    atRest: () =>
      expect(async () => {
        const before = asked
        await page.evaluate(async () => {
          for (let moment = 0; moment < 5; moment++)
            await new Promise((go) => requestIdleCallback(go))
        })
        expect([asked, answers.length]).toEqual([before, before])
      }).toPass(),

    async kilobytes(ending = '') {
      const counted = answers.filter((answer) => answer.url().endsWith(ending))
      const bodies = await Promise.all(counted.map((answer) => answer.body()))
      return bodies.reduce((sum, body) => sum + gzipSync(body).length, 0) / 1000
    },
  }
}

test('a visitor fetches the sign-in page alone, and what follows it once a number is typed', async ({
  page,
  address,
}) => {
  const files = watchFiles(page, address)
  const next = ['CodeStep', ...REGISTRATION, 'ShellChooser']
  const later = [...CHAT, 'RealtimeBootstrap', 'AppLockScreen', 'LegalDocumentPage']
  await openPhoneStep(page)
  await files.atRest()
  expect(files.among(...next, ...later)).toEqual([])
  expect(
    files
      .paths()
      .filter((path) => path.startsWith('/fonts/'))
      .sort(),
  ).toEqual(['/fonts/vazirmatn-arabic.woff2', '/fonts/vazirmatn-latin.woff2'])
  expect(await files.kilobytes()).toBeLessThanOrEqual(280)

  await page.keyboard.type('9')
  await expect.poll(() => files.among(...next)).toEqual(next)
  await files.atRest()
  expect(files.among(...later)).toEqual([])
})

const people = [
  {
    who: 'a family',
    phone: MARYAM,
    persona: 'family',
    assistantShell: false,
    own: CHAT,
    never: ['AssistantChatPage', 'PractitionerHome', 'PractitionerMorePage'],
  },
  {
    who: "a family in the assistant's shell",
    phone: MARYAM,
    persona: 'family',
    assistantShell: true,
    own: ['AssistantChatPage'],
    never: CHAT,
  },
  {
    who: 'a practitioner who is a parent, too',
    phone: ELHAM,
    persona: 'practitioner',
    assistantShell: false,
    own: ['PractitionerHome'],
    never: [...CHAT, 'AssistantChatPage'],
  },
] as const

for (const { who, phone, persona, assistantShell, own, never } of people) {
  test(`${who} fetches ahead what lies in reach, and nothing else`, async ({
    page,
    lab,
    address,
  }) => {
    lab.configure({ switches: { skills: true, assistantShell } })
    await signedIn(page, lab, phone, persona)
    const files = watchFiles(page, address)
    await page.goto('/')
    await expect(page.getByRole('main')).toBeVisible()

    const farther = ['SettingsPage']
    await expect.poll(() => files.among(...farther)).toEqual(farther)
    await files.atRest()
    const near = ['RealtimeBootstrap', 'AppLockScreen', 'ShellChooser', ...own]
    expect(
      files
        .among(...near, ...farther)
        .slice(0, near.length)
        .sort(),
    ).toEqual(near.sort())
    expect(files.among(...never, ...SELDOM)).toEqual([])
    expect(files.paths().filter((path) => HEAVY_LIBRARY.test(path))).toEqual([])
    expect(await files.kilobytes('.js')).toBeLessThanOrEqual(750)
  })
}

test('the screens of the other persona come with the switch to it', async ({
  page,
  lab,
  address,
}) => {
  lab.configure({ switches: { skills: true, assistantShell: false } })
  await signedIn(page, lab, ELHAM, 'practitioner')
  const files = watchFiles(page, address)
  // No chat is drawn there.
  await page.goto('/support?apc=family')
  await expect.poll(() => files.among(...CHAT)).toEqual(CHAT)
})

test('a sheet whose file is gone reloads the page once it is asked for, and then says so', async ({
  page,
  lab,
}) => {
  await signedIn(page, lab, MARYAM)
  await page.route(/\/assets\/(AccountDrawer|NewChat|ComposerSheets|SettingsSheets)-/, (route) =>
    route.fulfill({ status: 404 }),
  )
  let loads = 0
  page.on('load', () => loads++)
  await page.goto('/')
  const menu = page.getByRole('button', { name: 'منوی حساب' })
  await menu.click()
  await expect.poll(() => loads).toBe(2)

  const notice = page.locator('[data-sonner-toast]')
  for (const button of [menu, menu, page.getByRole('button', { name: 'گفت‌وگوی تازه' })]) {
    await button.click()
    await notice.getByRole('button', { name: 'بستن' }).click()
    await expect(notice).toHaveCount(0)
    await expect(button).toHaveAttribute('aria-expanded', 'false')
  }
  expect(loads).toBe(2)

  for (const [path, name] of [
    [`/chat/${encodeURIComponent(lab.driver.direct(MARYAM, HAMID))}`, 'افزودن پیوست'],
    ['/settings', 'خروج از حساب'],
  ] as const) {
    await page.goto(path)
    await page.getByRole('button', { name }).click()
    await expect(notice, path).toContainText(NOT_LOADED)
    await expectAt(page, path)
  }
})

test('a screen that is long in coming leaves no blank page', async ({ page, lab }) => {
  await signedIn(page, lab, MARYAM)
  const file = heldAnswer()
  await page.route(/\/assets\/GrowthPathPage-/, async (route) => {
    await file.delay
    await route.continue()
  })
  await page.goto('/journey?view=growth')
  const shape = page.getByRole('main').getByRole('status', { name: 'در حال بارگذاری…' })
  await expect(shape).toBeVisible()
  await expect(async () => {
    await page.clock.fastForward(15_000)
    await expect(page.getByRole('main').getByRole('alert')).toContainText(NOT_LOADED, {
      timeout: 500,
    })
  }).toPass()
  file.arrive()
  await expect(page.getByTestId('next-thing')).toBeVisible()
  await expect(shape).toHaveCount(0)
})

test('a screen whose file is gone says so in its place, and back leads out of it', async ({
  page,
  lab,
}) => {
  await signedIn(page, lab, MARYAM)
  let isGone = true
  await page.route(/\/assets\/MedicationList-/, (route) =>
    isGone ? route.fulfill({ status: 404 }) : route.continue(),
  )
  await page.goto('/journey')
  const medicines = page.getByRole('button', { name: 'داروها' })
  await medicines.click()
  await expect(page.getByRole('main').getByRole('alert')).toContainText(NOT_LOADED)
  await page.goBack()
  await expect(medicines).toBeVisible()

  isGone = false
  await medicines.click()
  await expect(page.getByRole('heading', { name: 'داروها' })).toBeVisible()
})

test('a chat that a phone hides beside the list reloads no page until somebody opens it', async ({
  page,
  lab,
  address,
}) => {
  await signedIn(page, lab, MARYAM)
  const files = watchFiles(page, address)
  await page.route(/\/assets\/ChatPage-/, (route) => route.fulfill({ status: 404 }))
  await page.goto('/')
  let loads = 0
  page.on('load', () => loads++)
  await expect.poll(() => files.among('ChatPage')).not.toEqual([])
  await files.atRest()
  expect(loads).toBe(0)

  await page.getByText('همراهان نیکا').click()
  await expect(page.getByRole('main').getByRole('alert')).toContainText(NOT_LOADED)
  expect(loads).toBe(1)
})

test('new terms that cannot be loaded say so, and leave the page as it is', async ({
  page,
  lab,
}) => {
  await signedIn(page, lab, MARYAM)
  lab.configure({ legal: { termsVersion: 'v2', privacyVersion: 'v1' } })
  await page.route(/\/assets\/TermsReacceptGate-/, (route) => route.fulfill({ status: 404 }))
  await page.goto('/settings')
  await expect(page.locator('[data-sonner-toast]')).toContainText(NOT_LOADED)
  await expect(page.getByRole('main')).toContainText('مریم کاویانی')
  const overflow = () => document.documentElement.scrollHeight - innerHeight
  expect(await page.evaluate(overflow)).toBe(0)
})

test('a therapist is led home from a page that cannot be drawn', async ({ page, lab }) => {
  await signedIn(page, lab, ELHAM, 'practitioner')
  await page.route(/\/assets\/PractitionerTasksPage-/, (route) =>
    route.fulfill({
      contentType: 'text/javascript',
      body: 'export const PractitionerTasksPage = () => { throw new Error("Out of paint") }',
    }),
  )
  await page.goto('/practitioner/tasks')
  await page.getByRole('button', { name: 'بازگشت به خانهٔ کورل' }).click()
  await expectAt(page, '/practitioner')
  await expect(page.getByTestId('clients')).toBeVisible()
})

test('nothing is fetched ahead without a network, and real time that stays away is told of', async ({
  page,
  lab,
  address,
}) => {
  await signedIn(page, lab, MARYAM)
  const files = watchFiles(page, address)
  await page.route(/RealtimeBootstrap-/, (route) => route.fulfill({ status: 404 }))
  await page.addInitScript(() => {
    Object.defineProperty(navigator, 'onLine', { value: false, configurable: true })
  })
  await page.goto('/nothing/here')
  await expect.poll(() => files.among('RealtimeBootstrap')).not.toEqual([])
  await files.atRest()
  expect(files.among(...CHAT)).toEqual([])
  await expect(page.getByText(NOT_LOADED)).toHaveCount(0)

  await page.evaluate(() => {
    Reflect.deleteProperty(navigator, 'onLine')
    dispatchEvent(new Event('online'))
  })
  await expect(page.getByText(NOT_LOADED)).toBeVisible()
  await expect.poll(() => files.among(...CHAT)).toEqual(CHAT)
})

test('what a page that starts without a network cannot read comes by itself once there is one', async ({
  page,
  lab,
}) => {
  await signedIn(page, lab, MARYAM)
  const read = /\/(persons\/me|family\/connections)$/
  for (const [path, content] of [
    ['/journey', 'نیکا'],
    ['/planner', 'مرکز باران'],
  ] as const) {
    await page.route(read, (route) => route.abort('internetdisconnected'))
    await page.goto(path)
    const main = page.getByRole('main')
    await expect(main.getByRole('alert')).toBeVisible()
    await page.unroute(read)
    await page.evaluate(() => dispatchEvent(new Event('online')))
    await expect(main.getByText(content).first()).toBeVisible()
  }
})
