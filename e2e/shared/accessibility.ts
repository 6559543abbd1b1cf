import { AxeBuilder } from '@axe-core/playwright'
import type { Page } from '@playwright/test'
import { expect } from './fixtures.ts'

const LONGEST_FADE_MS = 1000

/** What keeps somebody out of the page, or of this part of it. */
export async function barriersOn(page: Page, part = 'html') {
  // What fades in or out, a toast above all, is too pale for a moment.
  await page.evaluate(async (longest) => {
    const fades = document.getAnimations().filter(({ playState, effect }) => {
      const end = Number(effect?.getComputedTiming().endTime)
      return playState === 'running' && end <= longest
    })
    await Promise.allSettled(fades.map(({ finished }) => finished))
  }, LONGEST_FADE_MS)
  // It is large, and stays where it was put. No page of ours has frames, for which alone the newer
  // mode opens a window each time.
  const isThere = await page.evaluate('"axe" in window')
  const axeSource = isThere ? 'undefined' : undefined
  const axe = new AxeBuilder({ page, axeSource }).setLegacyMode().include(part)
  const { violations } = await axe.analyze()
  return violations.map(({ id, nodes }) => [id, ...nodes.map(({ html }) => html)])
}

/** Nothing on the page, or in this part of it, keeps anybody out. */
export async function expectUsableByEverybody(page: Page, part = 'html'): Promise<void> {
  expect(await barriersOn(page, part)).toEqual([])
}
