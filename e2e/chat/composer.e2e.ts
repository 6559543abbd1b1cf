import type { Page } from '@playwright/test'
import { expect, test } from '../shared/fixtures.ts'
import { inShell, shellEvent } from '../shared/in-shell.ts'
import { setVisibility } from '../shared/lock-steps.ts'

const composer = (page: Page) => page.getByTestId('composer')
const field = (page: Page) => composer(page).getByRole('textbox')
const button = (page: Page, name: string) => composer(page).getByRole('button', { name })
/** The composer's circumstances on the development page. */
const toggle = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()
const sent = async (page: Page) =>
  JSON.parse((await page.getByTestId('sent').textContent()) || 'null')

test.beforeEach(async ({ page }) => {
  await page.addInitScript(() => {
    // A browser without a person counts as asked before.
    Permissions.prototype.query = async () => ({ state: 'prompt' }) as PermissionStatus
    if (!localStorage.getItem('quorel_lang')) localStorage.setItem('quorel_lang', 'en')
  })
  await page.goto('/kit')
})

test('a voice note is recorded, heard and sent', async ({ page }) => {
  await button(page, 'Record voice').click()
  await page.getByRole('dialog').getByRole('button', { name: 'Continue' }).click()
  await expect(button(page, 'Stop recording')).toBeFocused()
  await expect(composer(page).getByRole('timer')).toHaveText(/^00:0[2-9],\d\d$/)
  // A press outside ends it, and so does whatever hides the composer.
  await toggle(page, 'hidden')
  await toggle(page, 'hidden')

  await button(page, 'Play voice message').click()
  await expect(button(page, 'Pause voice message')).toBeVisible()
  await expect(button(page, 'Play voice message')).toBeVisible()
  await toggle(page, 'reply')
  await button(page, 'Disappearing message timer').click()
  await page.getByRole('button', { name: '10m' }).click()
  await button(page, 'Send').click()
  const { text, replyTo, expiresInMs, files } = await sent(page)
  expect({ text, replyTo, expiresInMs }).toEqual({ text: '', replyTo: 'm1' })
  expect(files).toEqual([
    {
      name: expect.stringMatching(/^voice-\d{13}\.(webm|m4a)$/),
      kind: 'voice',
      size: expect.any(Number),
      durationMs: expect.any(Number),
    },
  ])
  expect(files[0].size).toBeGreaterThan(500)
  expect(files[0].durationMs).toBeGreaterThanOrEqual(2000)
  await expect(composer(page).getByText('Disappears in 10m')).toBeVisible()
  await expect(button(page, 'Record voice')).toBeVisible()
})

test('a voice note ends, and waits, when nobody sees the page any more or the microphone is taken away', async ({
  page,
  address,
}) => {
  await page.addInitScript(() => {
    localStorage.setItem('quorel_mic_explained', '1')
    const devices = navigator.mediaDevices
    const open = devices.getUserMedia.bind(devices)
    devices.getUserMedia = async (wanted) => {
      const stream = await open(wanted)
      Object.assign(window, { microphone: stream.getAudioTracks()[0] })
      return stream
    }
  })
  await inShell(page, address)
  await page.reload()
  const ways = {
    'the page is hidden': () => setVisibility(page, 'hidden'),
    'the app goes to the background': () => page.evaluate(shellEvent('pause')),
    'a phone call takes the microphone': () =>
      page.evaluate(`microphone.dispatchEvent(new Event('mute'))`),
  }
  for (const [way, leave] of Object.entries(ways)) {
    await test.step(way, async () => {
      await button(page, 'Record voice').click()
      await expect(composer(page).getByRole('timer')).toHaveText(/^00:0[1-9],\d\d$/)
      await leave()
      await expect(composer(page).getByRole('timer')).toBeHidden()
      expect(await page.evaluate('microphone.readyState')).toBe('ended')
      await setVisibility(page, 'visible')
      await expect(composer(page).getByText(/^Voice message ready/)).toBeVisible()
      expect(await sent(page)).toBeNull()
      await button(page, 'Discard').click()
    })
  }
})

test('nothing written or picked is lost before it is sent', async ({ page }) => {
  await field(page).fill('  Four rings today \n')
  const rings = { name: 'rings.png', mimeType: 'image/png', buffer: Buffer.from('rings') }
  const plan = { name: 'plan.pdf', mimeType: 'application/pdf', buffer: Buffer.from('plan') }
  for (const [source, files] of [
    ['Photo library', [rings]],
    ['Document or file', [plan]],
  ] as const) {
    const picker = page.waitForEvent('filechooser')
    await button(page, 'Add attachment').click()
    await page.getByRole('dialog').getByRole('button', { name: source }).click()
    await (await picker).setFiles([...files])
  }
  const tray = composer(page).getByRole('list', { name: '2 attachments ready to upload' })
  await expect(tray.getByRole('img', { name: 'rings.png' })).toBeVisible()

  await toggle(page, 'hidden')
  await expect(field(page)).toBeHidden()
  await toggle(page, 'hidden')

  await toggle(page, 'edit')
  await field(page).fill('A better wording')
  await button(page, 'Save edit').click()
  // It was tried, and not accepted.
  await expect(button(page, 'Save edit')).toBeEnabled()
  await expect(field(page)).toHaveValue('A better wording')
  await button(page, 'Cancel edit').click()

  await page.getByRole('button', { name: 'فارسی' }).click()
  await expect(field(page)).toHaveValue('  Four rings today \n')
  await button(page, 'ارسال پیام').click()
  const { text, files } = await sent(page)
  expect(text).toBe('Four rings today')
  expect(files.map(({ name }: { name: string }) => name)).toEqual(['rings.png', 'plan.pdf'])
  await expect(field(page)).toHaveValue('')
  await expect(composer(page).getByRole('list')).toBeHidden()
})

test('the keyboard calls somebody by name, and sends where there is room for it', async ({
  page,
}) => {
  await field(page).pressSequentially('Ask (@')
  const people = composer(page).getByRole('listbox', { name: 'Members to mention' })
  await expect(people.getByRole('option')).toHaveText([/Maryam Rad/, /Sara Amini/])
  await field(page).press('ArrowDown')
  await field(page).press('Enter')
  await expect(field(page)).toHaveValue('Ask (@Sara ')
  await field(page).pressSequentially('or @')
  await field(page).press('Escape')
  await expect(people).toBeHidden()
  await field(page).press('Enter')
  await expect(field(page)).toHaveValue('Ask (@Sara or @\n')

  await page.setViewportSize({ width: 1280, height: 800 })
  await field(page).press('Shift+Enter')
  expect(await sent(page)).toBeNull()
  await field(page).press('Enter')
  expect(await sent(page)).toEqual({ text: 'Ask (@Sara or @' })
  await expect(field(page)).toBeFocused()
})
