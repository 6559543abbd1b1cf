import { ELHAM } from '../../services/testing/people.ts'
import { expect, signedIn } from '../shared/fixtures.ts'
import { medianOf, report, slowDown, test } from './measuring.ts'

const CLIENTS = 100
const SHOWINGS = 5

interface Watch {
  /** The most requests for details that were open at once. */
  most: number
  /** From each answer of the list to the paint of what a search has left of it. */
  searches: number[]
}

/** Runs in the page. Types a name as soon as there is a field, as no person could. */
function watchList(name: string): void {
  const watch: Watch = { most: 0, searches: [] }
  Object.assign(window, { watch })
  const rows = () => document.querySelector('[data-testid=clients]')?.childElementCount
  const frame = () => new Promise(requestAnimationFrame)

  async function search(since: number): Promise<void> {
    while (!rows()) await frame()
    document.querySelector<HTMLElement>('[role=searchbox]')?.focus()
    document.execCommand('insertText', false, name)
    while (rows() !== 1) await frame()
    // A message that is posted in a frame arrives when the frame has been painted.
    await frame()
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = () => watch.searches.push(performance.now() - since)
    port2.postMessage(null)
  }

  let open = 0
  const send = window.fetch
  window.fetch = async (address, options) => {
    const isDetail = String(address).includes('/v1/profiles/')
    if (isDetail) watch.most = Math.max(watch.most, ++open)
    try {
      const answer = await send(address, options)
      if (String(address).endsWith('/v1/profiles')) void search(performance.now())
      return answer
    } finally {
      if (isDetail) open--
    }
  }
}

test('a hundred clients', async ({ page, lab }) => {
  const { care } = lab.driver
  care.addClients(ELHAM, CLIENTS - care.clientsOf(ELHAM).length)
  await signedIn(page, lab, ELHAM, 'practitioner')
  await page.addInitScript(watchList, 'نیکا')
  await page.goto('/practitioner/more')
  await expect(page.getByRole('main')).toBeVisible()
  await slowDown(page)
  const watched = () => page.evaluate<Watch>('watch')

  for (let showing = 1; showing <= SHOWINGS; showing++) {
    if (showing > 1) await page.goBack()
    await page.locator('a[href="/practitioner"]:visible').last().click()
    await expect.poll(async () => (await watched()).searches).toHaveLength(showing)
  }
  await page.getByRole('searchbox').clear()
  const captioned = page.getByTestId('clients').getByRole('button').filter({ hasText: '، ' })
  await expect(captioned).toHaveCount(CLIENTS, { timeout: 60_000 })

  const { most, searches } = await watched()
  report('100 clients, from their answer to a search', medianOf(searches), 300, 'ms')
  report('Requests for their details that are open at once', most, 6, 'requests')
})
