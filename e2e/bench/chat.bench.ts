import type { Locator, Page } from '@playwright/test'
import type { Lab } from '../../services/lab.ts'
import { MARYAM, SARA } from '../../services/testing/people.ts'
import { expect, signedIn } from '../shared/fixtures.ts'
import { plainScroller, reportSlowFrames } from './control.ts'
import { medianOf, readBack, report, slowDown, test, waitAtTop } from './measuring.ts'

const FAMILY = 'همراهان نیکا'
const FIRST = 'The first of many'
const OPENINGS = 9
/** Pixels a frame, as fast as a thumb keeps a list going. */
const THUMB = 60

const messages = (page: Page) => page.getByRole('log')

/** The group's one picture, as it would be sent again. */
async function pictureOf(lab: Lab, conversationId: string) {
  const headers = { Authorization: `Bearer ${lab.driver.signIn(SARA).access_token}` }
  const media = `${lab.config.apiBaseUrl}/chat-v2/conversations/${conversationId}/media`
  const { items } = await (await lab.fetch(media, { headers })).json()
  const { attachmentId, name, mime, size } = items.find(({ kind = '' }) => kind === 'image')
  const file = { ref: attachmentId, fileId: attachmentId, files: [name], fileType: 'image' }
  return { kind: 'image', meta: { ...file, mime, size, width: 1040, height: 780 } }
}

/** Now and then with a picture, or in answer to what only a later page brings. */
async function fill(lab: Lab, count: number): Promise<string> {
  const family = lab.driver.group(FAMILY)
  const picture = await pictureOf(lab, family)
  const ids = [lab.driver.as(SARA).send(family, FIRST)]
  for (let line = 2; line <= count; line++) {
    const text = `${line} ${'یک روز آرام با نیکا '.repeat(line % 7)}`
    const replyTo = line % 4 ? undefined : ids[line - 30]
    const attachments = line % 13 ? undefined : [picture]
    ids.push(lab.driver.as(line % 3 ? SARA : MARYAM).send(family, text, { replyTo, attachments }))
  }
  return family
}

async function openFamily(page: Page, lab: Lab): Promise<void> {
  await signedIn(page, lab, MARYAM)
  await page.goto('/')
  await page.getByText(FAMILY).click()
  await expect(messages(page).locator('[data-index]').last()).toBeInViewport()
  await slowDown(page)
}

/** After how many of twenty jumps is the list first painted without messages? */
const emptyJumps = (list: Locator) =>
  list.evaluate(async (scroller) => {
    const { top, bottom } = scroller.getBoundingClientRect()
    const isInView = (row: Element) => {
      const place = row.getBoundingClientRect()
      return place.top < bottom && place.bottom > top
    }
    let empty = 0
    for (let jump = 0; jump < 20; jump++) {
      scroller.scrollTop = (jump % 2 ? 0.2 : 0.8) * scroller.scrollHeight + jump * 50
      await new Promise(requestAnimationFrame)
      if (![...scroller.querySelectorAll('[data-index]')].some(isInView)) empty++
      await new Promise((resolve) => setTimeout(resolve, 300))
    }
    return empty
  })

test('opening a chat', async ({ page, lab }) => {
  const family = await fill(lab, 300)
  const last = 'Good night'
  lab.driver.as(SARA).send(family, last)
  await openFamily(page, lab)
  const durations: number[] = []
  for (let count = 0; count < OPENINGS; count++) {
    await page.goBack()
    const row = page.getByText(FAMILY)
    await expect(row).toBeVisible()
    await page.waitForTimeout(500)
    await slowDown(page)
    const opening = await page.evaluateHandle((last) => {
      const painted = new Promise<number>((resolve) => {
        const { port1, port2 } = new MessageChannel()
        const look = (since: number) => {
          const list = document.querySelector('[role=log]')
          const rows = [...(list?.querySelectorAll('[data-index]') ?? [])]
          const end = rows.find(({ textContent }) => textContent?.includes(last))
          const tops = rows.map((row) => row.getBoundingClientRect().top)
          const isFull = Math.min(...tops) <= (list?.getBoundingClientRect().top ?? 0)
          if (!isFull || !end || end.getBoundingClientRect().bottom > innerHeight) {
            requestAnimationFrame(() => look(since))
            return
          }
          port1.onmessage = () => resolve(performance.now() - since)
          port2.postMessage(null)
        }
        addEventListener('click', ({ timeStamp }) => look(timeStamp), { once: true, capture: true })
      })
      return { painted }
    }, last)
    // `row.click()` would have the page look for the row under each event.
    const place = await row.boundingBox()
    if (!place) throw new Error('The chat is not in view.')
    await page.mouse.click(place.x + place.width / 2, place.y + place.height / 2)
    durations.push(await opening.evaluate(({ painted }) => painted))
  }
  report('Opening a cached chat of 300 messages, to the paint', medianOf(durations), 200, 'ms')
})

test('reading back', async ({ page, lab }) => {
  // The control takes as long again.
  test.slow()
  const what = 'Reading back through 5,000 messages'
  const family = await fill(lab, 5000)
  await openFamily(page, lab)
  let longestJump = 0
  await reportSlowFrames(what, {
    measured: {
      page,
      async move(count) {
        const send = () => lab.driver.as(SARA).send(family, 'And another one')
        const arrivals = setInterval(send, 1000)
        const { frames, jump } = await readBack(messages(page), FIRST, THUMB, count)
        clearInterval(arrivals)
        longestJump = Math.max(longestJump, jump)
        return frames
      },
    },
    control: await plainScroller(messages(page), '[data-index]', THUMB),
    limit: 1,
  })
  report(`${what}, longest jump`, longestJump, 0, 'px')
  report('Far jumps that first show no message', await emptyJumps(messages(page)), 0, '')
})

test('older messages above a reader at rest', async ({ page, lab }) => {
  await fill(lab, 1000)
  await openFamily(page, lab)
  const movement = await waitAtTop(messages(page), FIRST)
  report('Older messages arriving above a reader at rest, movement', movement, 0, 'px')
})

test('writing', async ({ page, lab }) => {
  const family = await fill(lab, 300)
  await openFamily(page, lab)
  const text = 'She slept well, ate her breakfast and asked for you three times. '.repeat(6)
  const arrivals = setInterval(() => lab.driver.as(SARA).send(family, 'And another one'), 200)
  const field = page.getByRole('textbox')
  await field.focus()
  await page.keyboard.type(text, { delay: 30 })
  clearInterval(arrivals)
  const written = await field.inputValue()
  report('Writing in a busy group, keys lost', text.length - written.length, 0, '')
})
