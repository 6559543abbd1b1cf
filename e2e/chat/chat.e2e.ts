import type { Locator, Page } from '@playwright/test'
import { HAMID, MARYAM, SARA } from '../../services/testing/people.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import {
  choose,
  composer,
  dragOver,
  message,
  messages,
  openChat,
  write,
} from '../shared/chat-steps.ts'
import { doubleTap } from '../shared/double-tap.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { heldAnswer } from '../shared/held-answer.ts'
import { jumpTo } from '../shared/jump.ts'
import { leaveFor, setPin } from '../shared/lock-steps.ts'

const FAMILY = 'همراهان نیکا'

test.beforeEach(({ page }) => inLanguage(page, 'en'))

/** How far any of these moves on the screen while the rest goes on, in whole pixels. */
async function movementOf(things: Locator[], meanwhile: () => Promise<unknown>): Promise<number> {
  const watch = (thing: Locator) =>
    thing.evaluateHandle((element) => {
      const places = [element.getBoundingClientRect().top]
      const look = () => {
        if (!element.isConnected) return
        places.push(element.getBoundingClientRect().top)
        requestAnimationFrame(look)
      }
      requestAnimationFrame(look)
      return places
    })
  const watches = await Promise.all(things.map(watch))
  await meanwhile()
  const seen = await Promise.all(watches.map((places) => places.jsonValue()))
  return Math.round(Math.max(...seen.map((places) => Math.max(...places) - Math.min(...places))))
}

test('what somebody writes is sent, delivered and seen', async ({ page, lab, openDevice }) => {
  const chat = lab.driver.direct(MARYAM, HAMID)
  await openChat(page, lab, MARYAM, chat)
  await expect(page.getByText('No messages yet')).toBeVisible()
  const tick = (name: string) => messages(page).getByRole('img', { name, exact: true })

  lab.driver.fault({ event: 'chat:append', lose: 'request' })
  await write(page, 'Are you awake?')
  await expect(tick('Sending')).toBeVisible()
  await expect(composer(page)).toHaveValue('')
  await page.clock.fastForward(15_000)
  await page.getByRole('button', { name: 'Retry' }).click()
  await expect(tick('Sent')).toBeVisible()

  const other = await openDevice()
  await signedIn(other, lab, HAMID)
  await other.goto('/')
  await expect(page.getByText('Online')).toBeVisible()
  await write(page, 'She is asleep at last.')
  await expect(tick('Delivered')).toHaveCount(2)

  await other.goto(`/chat/${encodeURIComponent(chat)}`)
  await expect(messages(other).getByText('She is asleep at last.')).toBeVisible()
  await expect(tick('Seen')).toHaveCount(2)

  await page.getByRole('button', { name: 'Back to chats' }).click()
  const list = page.getByRole('list', { name: 'Chats' })
  await expect(list.getByText('She is asleep at last.')).toBeVisible()
})

test('a long history never moves under the reader’s eyes', async ({ page, lab }) => {
  const family = lab.driver.group(FAMILY)
  const ids: string[] = []
  for (let count = 1; count <= 300; count++) {
    // The first two of a page answer what only the next page brings.
    const replyTo = [1, 2].includes(count % 50) ? ids[count - 30] : undefined
    const text = `Line ${count} ${'word '.repeat(count % 23)}`
    ids.push(lab.driver.as(count % 7 ? SARA : MARYAM).send(family, text, { replyTo }))
  }
  await openChat(page, lab, MARYAM, family)
  const line = (count: number) =>
    messages(page).locator('p', { hasText: new RegExp(`^Line ${count}\\b`) })
  await expect(line(300)).toBeInViewport()

  for (const oldest of [250, 200, 150]) {
    const { delay, arrive } = heldAnswer()
    lab.driver.fault({ path: '/messages', query: 'beforeSeq', delay })
    // A chat that has just opened may still take its reader to the end: they scroll up once more.
    await expect(async () => {
      await messages(page).evaluate((list) => list.scrollTo(0, 0))
      await expect(page.getByText('Loading older messages...')).toBeVisible({ timeout: 1000 })
    }).toPass()
    const moved = await movementOf([line(oldest + 1), line(oldest + 3)], async () => {
      lab.driver.as(SARA).send(family, `While page ${oldest} is on its way`)
      await expect(page.getByRole('button', { name: 'Jump to latest messages' })).toBeVisible()
      arrive()
      await expect(line(oldest)).toBeAttached()
      await page.waitForTimeout(300)
    })
    expect(moved).toBe(0)
  }
  const strip = message(page, 'Line 152').getByText('Line 123')
  await expect(strip).toBeHidden()
  await messages(page).evaluate((list) => list.scrollBy(0, 700))
  await expect(strip).toBeAttached()

  const toLatest = page.getByRole('button', { name: 'Jump to latest messages' })
  await expect(toLatest).toHaveText('3 new messages')
  await toLatest.click()
  await expect(messages(page).getByText('While page 150 is on its way')).toBeInViewport()
  await expect(toLatest).toBeHidden()

  lab.driver.as(SARA).send(family, 'And one more')
  await expect(messages(page).getByText('And one more')).toBeInViewport()
  await expect(toLatest).toBeHidden()

  const moving = messages(page).evaluate(async (list) => {
    for (let frame = 0; frame < 60; frame++) {
      list.dispatchEvent(new Event('wheel'))
      list.scrollBy(0, frame ? -40 : -400)
      await new Promise(requestAnimationFrame)
    }
  })
  await expect(messages(page).getByText('And one more')).not.toBeInViewport()
  lab.driver.as(SARA).send(family, 'While the list moves')
  await moving
  await expect(toLatest).toHaveText('New message')
})

test('who leaves the end as a message arrives is not taken back to it', async ({ page, lab }) => {
  const family = lab.driver.group(FAMILY)
  for (let count = 1; count <= 200; count++) {
    lab.driver.as(SARA).send(family, `Line ${count} ${'word '.repeat(count % 60)}`)
  }
  await openChat(page, lab, MARYAM, family)
  await expect(messages(page).getByText('Line 200')).toBeInViewport()
  // A fling, or the way to where a key leads, goes on without any input.
  const fling = await messages(page).evaluateHandle((list) => {
    const leave = async () => {
      for (let begun = 0; begun < 3; begun++) {
        await new Promise((resolve) => list.addEventListener('scroll', resolve, { once: true }))
      }
      for (let frame = 0; frame < 300 && list.scrollTop > 0; frame++) {
        list.scrollBy(0, -300)
        await new Promise(requestAnimationFrame)
      }
    }
    return { isOver: leave() }
  })
  lab.driver.as(SARA).send(family, `Good night ${'word '.repeat(60)}`)
  await fling.evaluate(({ isOver }) => isOver)
  await page.waitForTimeout(1000)
  await expect(messages(page).getByText('Good night')).not.toBeInViewport()
})

const LEAVING = {
  'a turn of the wheel': (page: Page) => page.mouse.wheel(0, -400),
  'a finger': async (page: Page) => {
    const input = await page.context().newCDPSession(page)
    const touch = (type: 'touchStart' | 'touchMove', y: number) =>
      input.send('Input.dispatchTouchEvent', { type, touchPoints: [{ x: 195, y }] })
    await touch('touchStart', 200)
    await touch('touchMove', 230)
    await touch('touchMove', 630)
  },
}

for (const [input, leave] of Object.entries(LEAVING)) {
  test(`${input} ends the way to a message that arrives`, async ({ page, lab }) => {
    const family = lab.driver.group(FAMILY)
    for (let count = 1; count <= 60; count++) lab.driver.as(SARA).send(family, `Line ${count}`)
    await openChat(page, lab, MARYAM, family)
    const lastLine = messages(page).getByText('Line 60')
    await expect(lastLine).toBeInViewport()
    await messages(page).hover()
    const isAlmostThere = await messages(page).evaluateHandle((list) => {
      const wayLeft = () => list.scrollHeight - list.clientHeight - list.scrollTop
      const arrival = new Promise<void>((resolve) => {
        let before = wayLeft()
        list.addEventListener('scroll', () => {
          if (before > 300 && wayLeft() < 300) resolve()
          before = wayLeft()
        })
      })
      return { arrival }
    })
    lab.driver.as(SARA).send(family, `Good night ${'word '.repeat(200)}`)
    await isAlmostThere.evaluate(({ arrival }) => arrival)
    await expect(lastLine).not.toBeInViewport()
    await leave(page)
    await page.waitForTimeout(1000)
    await expect(lastLine).toBeInViewport()
  })
}

test('the keyboard closes, and whoever reads a little above the end stays there', async ({
  page,
  lab,
}) => {
  const family = lab.driver.group(FAMILY)
  for (let count = 1; count <= 60; count++) lab.driver.as(SARA).send(family, `Line ${count}`)
  await openChat(page, lab, MARYAM, family)
  await expect(messages(page).getByText('Line 60')).toBeInViewport()
  const fromEnd = () =>
    messages(page).evaluate((list) => list.scrollHeight - list.clientHeight - list.scrollTop)
  await page.setViewportSize({ width: 390, height: 500 })
  // Nobody scrolls in the very frame in which it has opened.
  await page.waitForTimeout(300)
  await messages(page).hover()
  await page.mouse.wheel(0, -150)
  await expect.poll(fromEnd).toBe(150)
  await page.setViewportSize({ width: 390, height: 844 })
  await page.waitForTimeout(300)
  expect(await fromEnd()).toBe(150)
})

const GOING_ON = {
  'the wheel': async (page: Page) => {
    await messages(page).hover()
    await page.mouse.wheel(0, -100)
  },
  'a key': (page: Page) => messages(page).press('PageUp'),
}

for (const [input, goOn] of Object.entries(GOING_ON)) {
  test(`older messages that did not come are asked for again by ${input} at the top`, async ({
    page,
    lab,
  }) => {
    const family = lab.driver.group(FAMILY)
    for (let count = 1; count <= 70; count++) lab.driver.as(SARA).send(family, `Line ${count}.`)
    await openChat(page, lab, MARYAM, family)
    await expect(messages(page).getByText('Line 70.')).toBeInViewport()
    const older = /beforeSeq=/
    const { delay, arrive } = heldAnswer()
    await page.route(older, async (route) => {
      await delay
      await route.fulfill({ status: 503 })
    })
    // A list that has not come to rest yet goes back to its end.
    await expect(async () => {
      await messages(page).evaluate((list) => list.scrollTo(0, 0))
      await expect(page.getByText('Loading older')).toBeInViewport({ timeout: 1000 })
    }).toPass()
    arrive()
    await expect(page.getByText('Scroll up to load older messages')).toBeInViewport()
    await page.unroute(older)
    await goOn(page)
    await expect(messages(page).getByText('Line 20.')).toBeAttached()
  })
}

test('the keyboard reads on, far from the message that it was at', async ({ page, lab }) => {
  const chat = lab.driver.direct(MARYAM, HAMID)
  for (let count = 1; count <= 45; count++) {
    lab.driver.as(HAMID).send(chat, `Line ${count}. ${'word '.repeat(40)}`)
  }
  await openChat(page, lab, MARYAM, chat)
  const actions = message(page, 'Line 45.').getByRole('button', { name: 'Message actions' })
  await actions.focus()
  const firstLine = messages(page).getByText('Line 1.')
  await expect(async () => {
    await page.keyboard.press('Home')
    await expect(firstLine).toBeInViewport({ timeout: 1000 })
  }).toPass()
  await page.keyboard.press('PageDown')
  await expect(firstLine).not.toBeInViewport()
  await expect(actions).toBeFocused()
})

test('an answer to what was deleted meanwhile keeps its words, and goes without it', async ({
  page,
  lab,
}) => {
  const family = lab.driver.group(FAMILY)
  const question = lab.driver.as(SARA).send(family, 'Who fetches Nika?')
  await openChat(page, lab, MARYAM, family)
  await choose(page, 'Who fetches Nika?', 'Reply')
  await composer(page).fill('I do, at three')
  lab.driver.as(SARA).remove(question)
  await expect(messages(page).getByText('This message was deleted')).toBeVisible()
  await page.getByRole('button', { name: 'Send message' }).click()
  const refusal = messages(page).getByRole('alert')
  await expect(refusal).toContainText('The message you replied to was deleted.')
  await refusal.getByRole('button', { name: 'Send without it' }).click()
  await expect(message(page, 'I do, at three')).toBeVisible()
  await expect(refusal).toBeHidden()
})

test('a message is answered, corrected, given a heart and taken back', async ({ page, lab }) => {
  const family = lab.driver.group(FAMILY)
  const question = lab.driver.as(SARA).send(family, 'Who fetches Nika?')
  await openChat(page, lab, MARYAM, family)

  await choose(page, 'Who fetches Nika?', 'Reply')
  await write(page, 'I do, at free')
  await expect(message(page, 'I do, at free').getByText('Who fetches Nika?')).toBeVisible()
  await expect(page.getByText('Replying to')).toBeHidden()

  await choose(page, 'I do, at free', 'Edit')
  lab.driver.fault({ event: 'chat:edit', answer: { ok: false, code: 'NOT_EDITABLE' } })
  await composer(page).fill('I do, at three')
  await page.getByRole('button', { name: 'Save edit' }).click()
  await expect(page.getByText('This message can no longer be edited.')).toBeVisible()
  await expect(composer(page)).toHaveValue('I do, at three')
  await page.getByRole('button', { name: 'Save edit' }).click()
  await expect(message(page, 'I do, at three').getByText('Edited')).toBeVisible()
  await expect(composer(page)).toHaveValue('')

  const hearts = message(page, 'Who fetches Nika?').getByRole('button', { name: '❤️' }).first()
  await choose(page, 'I do, at three', 'React with ❤️')
  await expect(message(page, 'I do, at three').getByRole('button', { name: '❤️' })).toBeVisible()
  lab.driver.as(SARA).react(question, 2)
  await expect(hearts).toHaveText('❤️')
  await hearts.click()
  await expect(hearts).toHaveText('❤️2')
  const ownReaction = message(page, 'I do, at three').getByRole('button', { pressed: true })
  await choose(page, 'I do, at three', 'React with 👍')
  await expect(ownReaction).toHaveText('👍')
  // At once it would count as the same press.
  await page.clock.fastForward(500)
  await ownReaction.click()
  await expect(ownReaction).toBeHidden()

  await choose(page, 'I do, at three', 'Delete')
  await page.getByRole('button', { name: 'Delete for everyone' }).click()
  await expect(messages(page).getByText('This message was deleted')).toBeVisible()
  await expect(messages(page)).toBeFocused()
  await choose(page, 'Who fetches Nika?', 'Delete')
  await page.getByRole('button', { name: 'Delete for me' }).click()
  await expect(messages(page).getByText('Who fetches Nika?')).toBeHidden()
})

test('who has seen a message is told, also once very many others were missed', async ({
  page,
  lab,
}) => {
  const family = lab.driver.group(FAMILY)
  lab.driver.as(MARYAM).send(family, 'Nika sleeps')
  lab.driver.as(SARA).see(family)
  await openChat(page, lab, MARYAM, family)
  await choose(page, 'Nika sleeps', 'Message info')
  const info = page.getByRole('dialog', { name: 'Message info' })
  await expect(info).toContainText('Seen by')
  lab.driver.cutSockets(MARYAM)
  for (let count = 1; count <= 200; count++) lab.driver.as(SARA).send(family, `missed ${count}`)
  // Behind a sheet the list has no role.
  await expect(page.locator('[data-index]', { hasText: 'missed 200' })).toBeAttached()
  await expect(info).toContainText('Seen by')
})

test('what a message offers may come late, but takes nothing away', async ({ page, lab }) => {
  const family = lab.driver.group(FAMILY)
  lab.driver.as(SARA).send(family, 'Who fetches Nika?')
  const sheets = '**/MessageSheets*'
  await page.route(sheets, (route) => route.abort())
  await openChat(page, lab, MARYAM, family)
  await composer(page).fill('A long thought')
  const actions = message(page, 'Who fetches Nika?').getByRole('button', {
    name: 'Message actions',
  })
  await actions.press('Enter')
  await expect(page.getByText("We couldn't load this")).toBeVisible()
  await page.unroute(sheets)
  await page.clock.fastForward(10_000)
  await actions.press('Enter')
  await page.getByRole('dialog').getByRole('button', { name: 'Reply' }).click()
  await expect(composer(page)).toHaveValue('A long thought')
})

test('of two hasty taps the second does nothing new', async ({ page, lab }) => {
  await openChat(page, lab, MARYAM, lab.driver.direct(MARYAM, SARA))
  const tapTwice = (name: string, brings?: string) =>
    doubleTap(page.getByRole('button', { name }), brings)
  await composer(page).fill('Good night')
  await tapTwice('Send message')
  await expect(messages(page).getByText('Good night')).toBeVisible()
  // Longer than two taps belong together, and than the microphone takes to start.
  await page.waitForTimeout(1000)
  await expect(page.getByRole('timer')).toBeHidden()

  await composer(page).fill('Half a thought')
  await choose(page, 'Good night', 'Edit')
  await composer(page).fill('Sleep well')
  await tapTwice('Save edit', 'Send message')
  await expect(message(page, 'Sleep well')).toBeVisible()
  await expect(composer(page)).toHaveValue('Half a thought')
  await composer(page).clear()

  await tapTwice('Record voice')
  await expect(page.getByRole('timer')).toHaveText(/^00:0[1-9]/)
})

test('forwarding keeps what was being written', async ({ page, lab }) => {
  const family = lab.driver.group(FAMILY)
  for (const text of ['The first', 'The second']) lab.driver.as(SARA).send(family, text)
  const slip = lab.driver.as(SARA).send(family, 'A slip')
  await openChat(page, lab, MARYAM, family)
  await composer(page).fill('A long thought')
  const dataTransfer = await dragOver(page, 'plan.txt')
  await expect(page.getByText('Release to attach files')).toBeVisible()
  await messages(page).dispatchEvent('drop', { dataTransfer })
  const dropped = page.getByRole('img', { name: 'plan.txt' })
  await expect(dropped).toBeVisible()

  await choose(page, 'The first', 'Forward')
  for (const text of ['The second', 'A slip']) {
    await message(page, text).getByRole('button', { name: 'Select message' }).click()
  }
  await messages(page)
    .getByRole('button', { name: /^Open / })
    .click()
  await expect(page.getByText('4 selected')).toBeVisible()
  lab.driver.as(SARA).remove(slip)
  await expect(page.getByText('3 selected')).toBeVisible()
  await expect(composer(page)).toBeHidden()
  await page.getByRole('button', { name: 'Forward selected messages' }).click()
  const picker = page.getByRole('dialog', { name: 'Forward to…' })
  await picker.getByRole('button', { name: 'سارا کاویانی' }).click()
  await expect(page.getByText("Media can't be forwarded yet.")).toBeVisible()
  await expect(page.getByText('Ready to forward')).toBeVisible()
  await expect(composer(page)).toHaveValue('A long thought')
  await expect(dropped).toBeVisible()

  await page.goto(`/chat/${encodeURIComponent(lab.driver.direct(MARYAM, SARA))}`)
  await expect(messages(page).getByText('The first')).toBeVisible()
  await expect(messages(page).getByText('The second')).toBeInViewport()
})

test('what was picked, said and answered waits in its chat while its writer is elsewhere', async ({
  page,
  lab,
}) => {
  await page.addInitScript(() => localStorage.setItem('quorel_mic_explained', '1'))
  const chat = lab.driver.direct(MARYAM, SARA)
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  lab.driver.as(SARA).send(chat, 'Which cake?')
  await openChat(page, lab, MARYAM, chat)
  await choose(page, 'Which cake?', 'Reply')
  await button('Record voice').click()
  await expect(page.getByRole('timer')).toHaveText(/^00:01/)
  await jumpTo(page, '/')
  await expect(page.getByRole('timer')).toBeHidden()

  await jumpTo(page, `/chat/${encodeURIComponent(chat)}`)
  await expect(page.getByText('Voice message ready')).toBeVisible()
  await expect(page.getByText('Replying to')).toBeVisible()
  await expect(composer(page), 'no keyboard over what is to be read').not.toBeFocused()
  const picker = page.waitForEvent('filechooser')
  await button('Add attachment').click()
  await button('Document or file').click()
  const list = { name: 'eggs.txt', mimeType: 'text/plain', buffer: Buffer.from('eggs') }
  await (await picker).setFiles([list])
  await jumpTo(page, `/chat/${encodeURIComponent(lab.driver.direct(MARYAM, HAMID))}`)
  await expect(composer(page)).toBeVisible()
  await expect(page.getByRole('img', { name: 'eggs.txt' })).toBeHidden()
  await expect(page.getByText('Replying to')).toBeHidden()

  await jumpTo(page, `/chat/${encodeURIComponent(chat)}`)
  await button('Send message').click()
  await expect(message(page, 'eggs.txt')).toContainText('Which cake?')
  await expect(page.getByText('Voice message ready')).toBeVisible()

  const sound = page.locator('audio')
  await sound.evaluate((player: HTMLAudioElement) => {
    player.loop = true
    return player.play()
  })
  await setPin(page, '2580')
  await leaveFor(page, 60_000)
  await expect(sound, 'nobody hears it under the lock').toHaveJSProperty('paused', true)
})

test('a correction waits in its chat too, beside what else is being written there', async ({
  page,
  lab,
}) => {
  const chat = lab.driver.direct(MARYAM, SARA)
  const address = `/chat/${encodeURIComponent(chat)}`
  const cakes = lab.driver.as(MARYAM).send(chat, 'Bring two cakes')
  lab.driver.as(MARYAM).send(chat, 'At three')
  await openChat(page, lab, MARYAM, chat)
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const back = () => button('Back to chats').click()

  await composer(page).fill('A long thought')
  await choose(page, 'Bring two cakes', 'Edit')
  await composer(page).fill('Bring three cakes')
  await back()
  await jumpTo(page, `/chat/${encodeURIComponent(lab.driver.direct(MARYAM, HAMID))}`)
  await expect(composer(page)).toHaveValue('')
  await jumpTo(page, address)
  await expect(composer(page)).toHaveValue('Bring three cakes')
  await expect(composer(page), 'no keyboard over what is to be read').not.toBeFocused()

  // The answer comes when the writer has gone once more.
  const { delay, arrive } = heldAnswer()
  lab.driver.fault({ event: 'chat:edit', delay })
  await button('Save edit').click()
  await back()
  arrive()
  await expect(page.getByRole('list', { name: 'Chats' })).toBeVisible()
  await jumpTo(page, address)
  await expect(message(page, 'Bring three cakes').getByText('Edited')).toBeVisible()
  await expect(composer(page)).toHaveValue('A long thought')

  await choose(page, 'Bring three cakes', 'Edit')
  await composer(page).fill('Bring four cakes')
  await back()
  lab.driver.as(MARYAM).remove(cakes)
  await jumpTo(page, address)
  await expect(messages(page).getByText('This message was deleted')).toBeVisible()
  await button('Save edit').click()
  await expect(page.getByText('This message can no longer be edited.')).toBeVisible()
  await expect(composer(page)).toHaveValue('Bring four cakes')
  await button('Cancel edit').click()
  await expect(composer(page)).toHaveValue('A long thought')

  await choose(page, 'At three', 'Edit')
  await expect(composer(page)).toHaveValue('At three')
  await back()
  await jumpTo(page, address)
  await expect(composer(page), 'nothing was corrected yet').toHaveValue('A long thought')
  await composer(page).pressSequentially(', and on')
  await expect(composer(page), 'it goes on at its end').toHaveValue('A long thought, and on')
  await composer(page).press('Home')
  // As when somebody copies a word from another window.
  await composer(page).blur()
  await composer(page).focus()
  await page.keyboard.type('Wait: ')
  await expect(composer(page)).toHaveValue('Wait: A long thought, and on')
})

test.describe('at a desk', () => {
  test.use({ viewport: { width: 1280, height: 800 }, hasTouch: false })

  test('late messages move nothing either while their reader scrolls on', async ({ page, lab }) => {
    const family = lab.driver.group(FAMILY)
    const first = 'The very first one'
    lab.driver.as(SARA).send(family, first)
    for (let count = 2; count <= 400; count++) lab.driver.as(SARA).send(family, `Line ${count}`)
    await openChat(page, lab, MARYAM, family)
    await expect(message(page, 'Line 400')).toBeInViewport()
    lab.driver.fault({ path: '/messages', times: Number.POSITIVE_INFINITY, delay: 300 })
    const moved = await messages(page).evaluate(async (list, first) => {
      const bottomOf = (element: Element) => element.getBoundingClientRect().bottom
      let moved = 0
      while (!list.textContent?.includes(first)) {
        list.dispatchEvent(new Event('wheel'))
        list.scrollTop -= 60
        // The page hears of a finger's movement at once.
        list.dispatchEvent(new Event('scroll'))
        const rows = [...list.querySelectorAll('[data-index]')]
        const lowest = rows.reverse().find((row) => bottomOf(row) < bottomOf(list))
        const place = lowest && bottomOf(lowest)
        await new Promise(requestAnimationFrame)
        if (place && lowest.isConnected) moved = Math.max(moved, Math.abs(bottomOf(lowest) - place))
      }
      return moved
    }, first)
    expect(moved).toBeLessThan(1)
  })

  test('a conversation is read, answered and managed with the keyboard alone', async ({
    page,
    lab,
  }) => {
    const family = lab.driver.group(FAMILY)
    lab.driver.as(SARA).send(family, 'Who fetches Nika?')
    await openChat(page, lab, MARYAM, family)
    const field = page.getByRole('textbox', { name: /^(Message|Type your reply…|Edit message…)$/ })
    await expect(field).toBeFocused()
    await page.keyboard.type('Hello')
    await page.keyboard.press('Enter')
    await expect(message(page, 'Hello').getByRole('img', { name: 'Sent' })).toBeVisible()

    /** Steps back from the field to a button of the newest messages. */
    const stepTo = async (button: Locator) => {
      for (let step = 0; step < 20; step++) {
        await page.keyboard.press('Shift+Tab')
        if (await button.evaluate((element) => element === document.activeElement)) return
      }
      throw new Error('The keyboard does not reach it')
    }
    const actionsOf = (text: string) =>
      message(page, text).getByRole('button', { name: 'Message actions' })
    const press = (name: string) => page.getByRole('button', { name, exact: true }).press('Enter')

    await stepTo(actionsOf('Who fetches Nika?'))
    await page.keyboard.press('Enter')
    await press('Reply')
    await expect(field).toBeFocused()
    await page.keyboard.type('I do')
    await press('Send message')
    await expect(field).toBeFocused()
    await expect(message(page, 'I do').getByText('Who fetches Nika?')).toBeVisible()

    await stepTo(actionsOf('I do'))
    await page.keyboard.press('Enter')
    await press('Forward')
    await page.keyboard.press('Escape')
    await expect(page.getByRole('button', { name: 'Exit selection' })).toBeHidden()
    await expect(field).toBeFocused()
  })
})

test('whatever somebody writes is shown as text, and keeps the page in shape', async ({
  page,
  lab,
}) => {
  const texts = [
    '<img src=x onerror=alert(1)> <b>&amp;</b> javascript:alert(1) http://',
    `https://example.org/${')'.repeat(5000)}`,
    `\u202eevil\u2067 ${'آ\u0651\u064e'.repeat(300)}`,
    'w'.repeat(3000),
  ]
  const family = lab.driver.group(FAMILY)
  for (const text of texts) lab.driver.as(SARA).send(family, text)
  await openChat(page, lab, MARYAM, family)
  await expect(message(page, 'wwww')).toBeInViewport()
  // The rows further up are drawn a moment later.
  const shown = messages(page).locator('[data-index] p')
  await expect.poll(async () => (await shown.allTextContents()).slice(-texts.length)).toEqual(texts)
  await expect(message(page, 'example.org').getByRole('link')).toHaveText('https://example.org/')
  const surplus = await messages(page).evaluate((list) => list.scrollWidth - list.clientWidth)
  expect(surplus).toBe(0)
})

test('a message that cannot be drawn costs only its own row', async ({ page, lab }) => {
  const family = lab.driver.group(FAMILY)
  for (const text of ['Odd kind', 'Odd file', 'Good night']) lab.driver.as(SARA).send(family, text)
  const files = new Map<string, object>([
    ['Odd kind', { kind: 'constructor' }],
    ['Odd file', { kind: 'file', url: { not: 'a text' } }],
  ])
  // The services here pass no such thing on.
  await page.route('**/messages?*', async (route) => {
    const response = await route.fetch()
    const json = await response.json()
    for (const sent of json.messages) {
      if (files.has(sent.body)) sent.attachments = [files.get(sent.body)]
    }
    await route.fulfill({ response, json })
  })
  await openChat(page, lab, MARYAM, family)
  await expect(message(page, 'Good night')).toBeVisible()
  await expect(message(page, 'Odd kind')).toContainText('The file may be unavailable')
  await expect(message(page, "This message can't be shown")).toHaveCount(1)
})

test('a voice note plays on, and a sheet stays open, however much arrives', async ({
  page,
  lab,
}) => {
  const family = lab.driver.group(FAMILY)
  lab.driver.as(SARA).send(family, 'Who fetches Nika?')
  await openChat(page, lab, MARYAM, family)
  // Behind a sheet the list has no role.
  const row = (text: string) => page.locator('[data-index]', { hasText: text })
  async function flood(word: string): Promise<void> {
    for (let count = 1; count <= 40; count++) lab.driver.as(SARA).send(family, `${word} ${count}.`)
    await expect(row(`${word} 40.`)).toBeInViewport()
  }
  // Seven seconds of sound would be over too soon on a busy machine.
  await page.evaluate(() => {
    const { play } = HTMLMediaElement.prototype
    HTMLMediaElement.prototype.play = function () {
      this.loop = true
      return play.call(this)
    }
  })
  await page.getByRole('button', { name: 'Play voice message' }).dispatchEvent('click')
  const pause = page.getByRole('button', { name: 'Pause voice message' })
  await expect(pause).toBeAttached()
  await flood('Early')
  await expect(message(page, 'Who fetches Nika?')).not.toBeAttached()
  await expect(pause).toBeAttached()
  await pause.dispatchEvent('click')
  await expect(page.getByRole('slider')).not.toBeAttached()

  await message(page, 'Early 40.').getByRole('button', { name: 'Message actions' }).press('Enter')
  for (const [word, action] of [
    ['Later', 'Delete'],
    ['Last', 'Delete for me'],
  ] as const) {
    const button = page.getByRole('button', { name: action, exact: true })
    await expect(button).toBeVisible()
    await flood(word)
    await button.click()
  }
  await expect(row('Early 40.')).not.toBeAttached()
})

test('what was not sent never goes out under another name', async ({ page, lab }) => {
  lab.driver.fault({ event: 'chat:append', lose: 'request' })
  await openChat(page, lab, MARYAM, lab.driver.group(FAMILY))
  await write(page, 'From Maryam')
  await page.clock.fastForward(15_000)
  await expect(messages(page).getByText('Not sent')).toBeVisible()

  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  await press('Back to chats')
  await press('Account menu')
  await press('Log out')
  await page.getByRole('alertdialog').getByRole('button', { name: 'Sign out' }).click()
  await press('Start')
  await press('I accept')
  await page.getByLabel('Mobile number').fill(SARA.slice(3))
  await press('Send code')
  const code = await page.getByTestId('login-dev-code').innerText()
  await page.getByRole('textbox').fill(code)

  await page.getByText(FAMILY).click()
  await expect(messages(page).getByText('ببینید امروز چه ساخت.')).toBeVisible()
  await write(page, 'From Sara')
  await expect(messages(page).getByRole('img', { name: 'Sent' })).toBeVisible()
  await expect(messages(page).getByText('From Maryam')).toBeHidden()
})

test.describe('in both languages', () => {
  for (const [language, day, digits] of [
    ['fa', 'دیروز', '۲۱:۰۲'],
    ['en', 'Yesterday', '21:02'],
  ] as const) {
    test(`one’s own messages lie on the right (${language})`, async ({ page, lab }) => {
      await inLanguage(page, language)
      await openChat(page, lab, MARYAM, lab.driver.group(FAMILY))
      const own = messages(page).getByText('چهار حلقه را خودش انداخت!')
      const other = messages(page).getByText('ببینید امروز چه ساخت.')
      const left = async (text: Locator) => (await text.boundingBox())?.x ?? 0
      expect(await left(own)).toBeGreaterThan((await left(other)) + 50)
      await expect(messages(page).getByText(day, { exact: true })).toBeVisible()
      await expect(messages(page).getByText(digits)).toBeVisible()
      await expectUsableByEverybody(page)
    })
  }
})

test('who was there today was there yesterday once it is midnight', async ({ page, lab }) => {
  lab.driver.leave(SARA)
  // Each news of her would have the header drawn again.
  lab.driver.fault({ event: 'presence:subscribe', lose: 'answer', times: 99 })
  const privacy = page.waitForResponse('**/privacy')
  await openChat(page, lab, MARYAM, lab.driver.direct(MARYAM, SARA))
  await (await privacy).finished()
  await expect(page.getByText(/^Last seen today at/)).toBeVisible()
  // Both together are a day, or the last minute before midnight would be followed by two.
  await page.clock.setSystemTime(Date.now() + (24 * 60 - 1) * 60_000)
  await page.clock.fastForward(60_000)
  await expect(page.getByText(/^Last seen yesterday at/)).toBeVisible()
})
