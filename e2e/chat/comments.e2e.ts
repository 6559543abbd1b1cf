import type { Lab } from '../../services/lab.ts'
import { MARYAM, SARA } from '../../services/testing/people.ts'
import { expectUsableByEverybody } from '../shared/accessibility.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'
import { isHeld } from '../shared/held-page.ts'
import { jumpTo } from '../shared/jump.ts'

const deleteForAll = (lab: Lab, conversationId: string, messageId: string) =>
  lab.driver.as(SARA).act('chat:delete', { conversationId, messageId, scope: 'everyone' })

test('comments go both ways, and none is lost with the connection', async ({ page, lab }) => {
  await inLanguage(page, 'en')
  const family = lab.driver.group('همراهان نیکا')
  const message = lab.driver.as(SARA).send(family, 'Who brings the cake?')
  lab.driver.as(SARA).comment(message, 'I can on Friday')
  await signedIn(page, lab, MARYAM)
  await page.goto(`/chat/${family}`)
  await page.getByRole('button', { name: '1 comment' }).click()

  const panel = page.getByRole('dialog', { name: 'Comments' })
  const comments = panel.getByRole('listitem')
  const field = panel.getByRole('textbox', { name: 'Write a comment…' })
  await expect(panel.getByText('Who brings the cake?')).toBeVisible()
  await expect(comments).toContainText(['I can on Friday'])

  await field.fill('Lemon, please')
  await field.press('Enter')
  await expect(field).toHaveValue('')
  lab.driver.as(SARA).comment(message, 'Lemon it is')
  await expect(comments).toContainText(['I can on Friday', 'Lemon, please', 'Lemon it is'])

  await field.fill('And some')
  lab.driver.fault({ event: 'connect', times: 2, answer: 'busy' })
  lab.driver.cutSockets(MARYAM)
  lab.driver.as(SARA).comment(message, 'Said while you were away')
  await field.press('End')
  await field.pressSequentially(' candles')
  await panel.getByRole('button', { name: 'Send' }).click()
  await expect(comments.last()).toContainText('And some candles')
  await field.fill('Not finished')
  await expect(comments).toContainText([
    'I can on Friday',
    'Lemon, please',
    'Lemon it is',
    'Said while you were away',
    'And some candles',
  ])
  await expect(field).toHaveValue('Not finished')
  await expect(panel.getByText('Not sent')).toBeHidden()
  await expectUsableByEverybody(page, '[role=dialog]')

  await page.keyboard.press('Escape')
  await expect(panel).toBeHidden()
  await jumpTo(page, '/')
  await expect(page.getByRole('log')).toBeHidden()
  await jumpTo(page, `/chat/${family}`)
  await page.getByRole('button', { name: '5 comments' }).click()
  await expect(field).toHaveValue('Not finished')

  await page.keyboard.press('Escape')
  await jumpTo(page, '/')
  await expect(page.getByRole('log')).toBeHidden()
  expect(await isHeld(page)).toBe(true)
  deleteForAll(lab, family, message)
  await page.clock.fastForward(60_000)
  await expect(page.getByText('Not finished')).toBeVisible()
  expect(await isHeld(page), 'by a comment on what is gone').toBe(false)
})

test('the words of a comment that was lost are told of anywhere, and stand in its field again', async ({
  page,
  lab,
}) => {
  await inLanguage(page, 'en')
  const family = lab.driver.group('همراهان نیکا')
  const message = lab.driver.as(SARA).send(family, 'Who drives?')
  lab.driver.as(SARA).comment(message, 'I could')
  await signedIn(page, lab, MARYAM)
  await page.goto(`/chat/${family}`)
  await page.getByRole('button', { name: '1 comment' }).click()
  const field = page.getByRole('textbox', { name: 'Write a comment…' })
  await field.fill('My car is free')
  lab.driver.fault({ event: 'chat:add-comment', lose: 'request' })
  await field.press('Enter')
  await expect(field).toHaveValue('')

  await page.keyboard.press('Escape')
  await jumpTo(page, '/')
  await expect(page.getByRole('log')).toBeHidden()
  await page.clock.fastForward(15_000)
  await expect(page.getByText("Your comment wasn't sent.")).toBeVisible()
  await page.getByRole('button', { name: 'Open', exact: true }).click()
  await expect(field).toHaveValue('My car is free')

  deleteForAll(lab, family, message)
  await expect(page.getByText("can't be sent any more")).toBeVisible()
  await expect(field).toBeHidden()
  await page.getByText('Copy', { exact: true }).click()
  await expect(page.getByText('Copied')).toBeVisible()
})

test('a comment that was lost while another was written ends with the membership', async ({
  page,
  lab,
}) => {
  await inLanguage(page, 'en')
  const family = lab.driver.group('همراهان نیکا')
  const message = lab.driver.as(MARYAM).send(family, 'Who drives?')
  lab.driver.as(MARYAM).comment(message, 'I could')
  await signedIn(page, lab, SARA)
  await page.goto(`/chat/${family}`)
  await page.getByRole('button', { name: '1 comment' }).click()
  const field = page.getByRole('textbox', { name: 'Write a comment…' })
  await field.fill('My car is free')
  lab.driver.fault({ event: 'chat:add-comment', lose: 'request' })
  await field.press('Enter')
  await expect(field).toHaveValue('')
  await field.fill('On Friday')
  await expect(async () => {
    await page.clock.fastForward(15_000)
    await expect(page.getByRole('alert').filter({ hasText: 'Not sent' })).toBeVisible({
      timeout: 1000,
    })
  }).toPass()

  const { uid: userId } = lab.driver.person(SARA)
  lab.driver.as(MARYAM).act('chat:remove-user', { conversationId: family, userId })
  await expect(page.getByText('On Friday My car is free')).toBeVisible()
  expect(await isHeld(page), 'by words that nobody can send').toBe(false)
})

test.describe('at a desk', () => {
  test.use({ hasTouch: false })

  test('a comment that waits half written goes on at its end', async ({ page, lab }) => {
    await inLanguage(page, 'en')
    const family = lab.driver.group('همراهان نیکا')
    const message = lab.driver.as(SARA).send(family, 'Who drives?')
    lab.driver.as(SARA).comment(message, 'I could')
    await signedIn(page, lab, MARYAM)
    await page.goto(`/chat/${family}`)
    const field = page.getByRole('textbox', { name: 'Write a comment…' })
    for (const words of ['My car', ' is free']) {
      await page.getByRole('button', { name: '1 comment' }).click()
      await expect(field).toBeFocused()
      await page.keyboard.type(words)
      await page.keyboard.press('Escape')
      await expect(field).toBeHidden()
    }
    await page.getByRole('button', { name: '1 comment' }).click()
    await expect(field).toHaveValue('My car is free')
  })
})
