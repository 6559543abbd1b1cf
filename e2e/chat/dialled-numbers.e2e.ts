/*
 * Checks how numbers within right-to-left text appear on the screen, which their order in the
 * document does not tell. `seen` measures where each group of digits is drawn, and `TEXTS` pairs a
 * message with the groups expected from left to right. Copying must give back exactly the text
 * that was sent, so a character added to keep the order would be noticed.
 */
import type { Locator } from '@playwright/test'
import { AMIR, MARYAM } from '../../services/testing/people.ts'
import { message, openChat } from '../shared/chat-steps.ts'
import { expect, test } from '../shared/fixtures.ts'

/** The groups of digits in a text, from the left to the right of the screen, line by line. */
const seen = (text: Locator) =>
  text.evaluate((element) => {
    const places: { digits: string; x: number; y: number }[] = []
    const nodes = document.createTreeWalker(element, NodeFilter.SHOW_TEXT)
    for (let node = nodes.nextNode(); node; node = nodes.nextNode()) {
      // Blanks and hyphens end a group: «021-88776655» gives «021» and «88776655». Latin, Persian
      // and Arabic digits count alike.
      for (const { 0: digits, index } of (node.nodeValue ?? '').matchAll(/[+\d۰-۹٠-٩]+/g)) {
        const range = document.createRange()
        range.setStart(node, index)
        range.setEnd(node, index + digits.length)
        const { x, y } = range.getBoundingClientRect()
        places.push({ digits, x, y: Math.round(y) })
      }
    }
    // `x` decides only within a line; rounding `y` keeps tiny differences in height from splitting
    // one.
    return places.sort((a, b) => a.y - b.y || a.x - b.x).map(({ digits }) => digits)
  })

/**
 * The last entry is the counterexample: separate numbers, not one to be dialled, run from right to
 * left, so 5 10 15 is seen as 15 10 5.
 */
const TEXTS = [
  ['به مادربزرگ زنگ بزنید: 0912 345 6789', '0912 345 6789'],
  ['۰۹۱۲ ۳۴۵ ۶۷۸۹ شمارهٔ خاله', '۰۹۱۲ ۳۴۵ ۶۷۸۹'],
  ['شمارهٔ عمو ٠٩١٢ ٣٤٥ ٦٧٨٩', '٠٩١٢ ٣٤٥ ٦٧٨٩'],
  ['مرکز: 021-88776655 زنگ بزنید', '021 88776655'],
  ['از آلمان +98 912 345 6789', '+98 912 345 6789'],
  ['کارت: 6037 9911 1234 5670', '6037 9911 1234 5670'],
  ['Call عمو at 0912-345-6789', '0912 345 6789'],
  ['هفته به هفته: 5 10 15 20 25', '25 20 15 10 5'],
] as const

// Elsewhere a long press copies, and nothing can be marked.
test.use({ viewport: { width: 1280, height: 800 }, hasTouch: false })

test('a phone number is read in the order in which it is dialled, and copied as it was written', async ({
  page,
  lab,
}) => {
  const chat = lab.driver.direct(AMIR, MARYAM)
  for (const [text] of TEXTS) lab.driver.as(AMIR).send(chat, text)
  const [call, order] = TEXTS[0]
  lab.driver.child(MARYAM).addItem({ sectionKey: 'watch_out', label: 'تشنج', value: call })
  lab.driver.centres.add({ id: 'omid', name: 'امید', profile: { about: call } })
  await openChat(page, lab, MARYAM, chat)
  for (const [text, digits] of TEXTS) {
    const words = message(page, text).locator('p')
    await expect.poll(() => seen(words), { message: text }).toEqual(digits.split(' '))
    const copied = await words.evaluate((element) => {
      getSelection()?.selectAllChildren(element)
      return String(getSelection())
    })
    expect(copied).toBe(text)
  }

  await page.goto('/journey?view=carer')
  expect(await seen(page.getByText(call))).toEqual(order.split(' '))
  await page.goto('/settings/connections')
  await page.getByLabel('جست‌وجو با نام مرکز').fill('امید')
  expect(await seen(page.getByText(call))).toEqual(order.split(' '))
})
