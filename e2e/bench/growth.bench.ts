import { MARYAM } from '../../services/testing/people.ts'
import { expect, inLanguage, signedIn } from '../shared/fixtures.ts'
import { medianOf, report, slowDown, test } from './measuring.ts'

const OPENINGS = 5
const STEPS = 600

test('opening a large map', async ({ page, lab }) => {
  lab.configure({ switches: { skills: true } })
  lab.driver.useLargeMap()
  const growth = lab.driver.growth(MARYAM)
  // A branch that nobody was asked about, or that lies years ahead, draws no dots.
  for (const branch of ['relationships_safety', 'work_readiness', 'self_advocacy_identity']) {
    growth.setStep(`${branch}_1`, 'achieved')
  }
  await inLanguage(page, 'en')
  await signedIn(page, lab, MARYAM)
  await page.goto('/journey?view=growth')
  const link = page.getByRole('button', { name: /^The map of all paths/ })
  await expect(link).toBeVisible()
  await slowDown(page)

  const durations: number[] = []
  for (let count = 0; count < OPENINGS; count++) {
    await page.waitForTimeout(500)
    const opening = await page.evaluateHandle((profileId) => {
      performance.clearResourceTimings()
      const painted = new Promise<number>((resolve) => {
        const { port1, port2 } = new MessageChannel()
        port1.onmessage = () => {
          const now = performance.now()
          const reads = performance.getEntriesByType('resource') as PerformanceResourceTiming[]
          const ends = reads.filter(({ name }) => name.includes(profileId))
          resolve(now - Math.max(...ends.map(({ responseEnd }) => responseEnd)))
        }
        const look = () => {
          if (document.querySelector('main [data-status]')) port2.postMessage(null)
          else requestAnimationFrame(look)
        }
        look()
      })
      return { painted }
    }, growth.profileId)
    await link.click()
    durations.push(await opening.evaluate(({ painted }) => painted))
    // Less the few that are set aside, or stand beside the path.
    const shapes = await page
      .locator('main [data-status]')
      .evaluateAll((all) => all.map((dots) => dots.getAttribute('d')))
    expect(shapes.join('').match(/M/g)?.length).toBeGreaterThan(STEPS - 10)
    await page.goBack()
    await expect(link).toBeVisible()
  }
  report('A map of 600 steps, from its data to the paint', medianOf(durations), 200, 'ms')
})
