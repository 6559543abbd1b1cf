import { AxeBuilder } from '@axe-core/playwright'
import type { Page } from '@playwright/test'
import { expect } from './fixtures.ts'

const LONGEST_FADE_MS = 1000

/** Nothing on the page, or in this part of it, keeps anybody out. */
export async function expectUsableByEverybody(page: Page, part = 'html'): Promise<void> {
  // What fades in or out, a toast above all, is too pale for a moment.
  await page.evaluate(async (longest) => {
    const fades = document.getAnimations().filter(({ playState, effect }) => {
      const end = Number(effect?.getComputedTiming().endTime)
      return playState === 'running' && end <= longest
    })
    await Promise.allSettled(fades.map(({ finished }) => finished))
  }, LONGEST_FADE_MS)
  const { violations } = await new AxeBuilder({ page }).include(part).analyze()
  expect(violations.map(({ id, nodes }) => [id, ...nodes.map(({ html }) => html)])).toEqual([])
}
