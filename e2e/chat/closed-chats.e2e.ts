import type { Lab } from '../../services/lab.ts'
import { MARYAM, SARA } from '../../services/testing/people.ts'
import { choose, composer, dragOver, message, messages, openChat } from '../shared/chat-steps.ts'
import { expect, inLanguage, test } from '../shared/fixtures.ts'
import { isHeld } from '../shared/held-page.ts'

test.beforeEach(({ page }) => inLanguage(page, 'en'))

test.describe('where nobody can write, the chat says why', () => {
  const cases: [string, (lab: Lab, group: string) => void, string, boolean][] = [
    [
      'a care group that is over',
      (lab, group) => lab.driver.endCare(group),
      'The care window has',
      false,
    ],
    [
      'a group for its admins',
      (lab, conversationId) =>
        lab.driver
          .as(SARA)
          .act('chat:update-admin-only-messages', { conversationId, adminOnlyMessages: true }),
      'Only admins can send messages',
      true,
    ],
    [
      'a group that the person has left',
      (lab, conversationId) =>
        lab.driver.as(MARYAM).act('chat:leave-conversation', { conversationId }),
      'You left this group on',
      false,
    ],
  ]
  for (const [what, change, words, canBeSentLater] of cases) {
    test(what, async ({ page, lab }) => {
      const group = lab.driver.group('نیکا')
      await openChat(page, lab, MARYAM, group)
      await composer(page).fill('Half a thought')
      change(lab, group)
      await expect(page.getByText(words)).toBeVisible()
      await expect(page.getByText('Half a thought').filter({ visible: true })).toBeVisible()
      await page.getByText(canBeSentLater ? 'Discard' : 'Copy', { exact: true }).click()
      await expect.poll(() => isHeld(page), 'by words that nobody can send').toBe(false)
      await page.reload()
      await expect(page.getByText(words)).toBeVisible()
      await expect(messages(page).getByText('کلید را کنار گلدان')).toBeVisible()
      await expect(composer(page)).toBeHidden()
      await dragOver(page, 'plan.txt')
      // Longer than the offer to attach it would take to appear.
      await page.waitForTimeout(500)
      await expect(page.getByText('Release to attach files')).toBeHidden()
    })
  }

  test('and offers to answer and to correct nothing', async ({ page, lab }) => {
    const conversationId = lab.driver.group('همراهان نیکا')
    await openChat(page, lab, SARA, conversationId)
    // The device's clock is ahead, by more than the time in which a message can be corrected.
    await page.clock.setSystemTime(Date.now() + 20 * 60_000)
    lab.driver.as(SARA).send(conversationId, 'On my way')
    const actions = page.getByRole('dialog').getByRole('button')
    const open = () =>
      message(page, 'On my way').getByRole('button', { name: 'Message actions' }).press('Enter')
    await open()
    for (const name of ['Reply', 'Edit'])
      await expect(actions.filter({ hasText: name })).toBeVisible()
    await page.keyboard.press('Escape')

    await composer(page).fill('Half a thought')
    await choose(page, 'On my way', 'Edit')
    await expect(composer(page)).toHaveValue('On my way')
    const onlyAdmins = { conversationId, adminOnlyMessages: true }
    lab.driver.as(MARYAM).act('chat:update-admin-only-messages', onlyAdmins)
    const bar = page.getByRole('status').filter({ hasText: 'Only admins can send messages' })
    await expect(bar, 'nothing was corrected yet').toContainText('Not sent · Half a thought')
    await open()
    await expect(actions.filter({ hasText: 'Forward' })).toBeVisible()
    for (const name of ['Reply', 'Edit'])
      await expect(actions.filter({ hasText: name })).toBeHidden()
  })

  test('a group that the person was taken out of', async ({ page, lab }) => {
    const conversationId = lab.driver.group('همراهان نیکا')
    await openChat(page, lab, SARA, conversationId)
    const { uid: userId } = lab.driver.person(SARA)
    lab.driver.as(MARYAM).act('chat:remove-user', { conversationId, userId })
    await expect(page.getByText("You're no longer in this group")).toBeVisible()
    await page.reload()
    await expect(page.getByText("You're no longer in this group")).toBeVisible()
  })
})
