// How often a frame comes late says as much about the machine as about the client. So a control that
// costs next to nothing is measured in the same run, and only the difference is judged.
import type { Locator, Page } from '@playwright/test'
import { keepsPace, note, report, slowDown } from './measuring.ts'

/** Two frames of a screen with sixty a second: from here on, somebody who watches sees it stick. */
const SLOW_FRAME_MS = 34
/** Some seconds each: short enough for both sides to meet the same moods of the machine. */
const TURN_FRAMES = 150
/** Enough to scroll through, and so few that their number is no burden of its own. */
const CONTROL_ROWS = 200

export interface Movement {
  page: Page
  /** Goes on for at most so many frames; returns the length of each, and none once it has ended. */
  move(frames: number): Promise<number[]>
}

const slowShare = (frames: readonly number[]) =>
  (100 * frames.filter((duration) => duration > SLOW_FRAME_MS).length) / frames.length

/**
 * Lets both move by turns until the first has ended, and judges its slow frames above the control's.
 * A turn in which the machine has changed its pace would judge the machine, and counts for neither.
 */
export async function reportSlowFrames(
  what: string,
  { measured, control, limit }: { measured: Movement; control: Movement; limit: number },
): Promise<void> {
  const own: number[] = []
  const beside: number[] = []
  let all = 0
  for (;;) {
    await slowDown(measured.page)
    const turn = await measured.move(TURN_FRAMES)
    if (turn.length === 0) break
    all += turn.length
    if (!(await keepsPace(measured.page))) continue
    await slowDown(control.page)
    const turnBeside = await control.move(turn.length)
    if (!(await keepsPace(control.page))) continue
    own.push(...turn)
    beside.push(...turnBeside)
  }
  note(`${what}, frames over ${SLOW_FRAME_MS} ms`, slowShare(own), '%')
  note('The same of the control', slowShare(beside), '%')
  note('Left out, as the machine changed its pace', 100 * (1 - own.length / all), '%')
  report('The difference', slowShare(own) - slowShare(beside), limit, 'points')
}

/**
 * The control for a list: copies of the rows that it shows now, in a plain scroller of its size, on a
 * page with the same styles, the same slow processor and no script. It moves so many pixels a frame.
 */
export async function plainScroller(list: Locator, rows: string, speed: number): Promise<Movement> {
  const body = await list.evaluate(
    (scroller, [rows, count]) => {
      const shown = [...scroller.querySelectorAll(rows)]
      if (shown.length === 0) throw new Error('The list shows no rows to copy.')
      const plain = document.createElement('div')
      plain.id = 'control'
      plain.style.cssText = `overflow-y:auto;width:${scroller.clientWidth}px;height:${scroller.clientHeight}px`
      for (let index = 0; index < count; index++) {
        const row = shown[index % shown.length]?.cloneNode(true) as HTMLElement
        row.style.cssText = 'position:relative'
        plain.append(row)
      }
      const copy = document.documentElement.cloneNode(true) as HTMLElement
      for (const script of copy.querySelectorAll('script, [rel=modulepreload]')) script.remove()
      copy.querySelector('body')?.replaceChildren(plain)
      return `<!doctype html>${copy.outerHTML}`
    },
    [rows, CONTROL_ROWS] as const,
  )

  // A window of its own: of two tabs, only the one in front is sure to get frames.
  const page = await list.page().context().browser()?.newPage()
  if (!page) throw new Error('The list is in no browser that could open a window.')
  // Left open, its slowed processor would burden the benchmarks that follow.
  list.page().once('close', () => void page.close().catch(() => undefined))
  await page.route('**/control', (route) => route.fulfill({ contentType: 'text/html', body }))
  await page.goto('/control')

  const move = (count: number) =>
    page.locator('#control').evaluate(
      async (scroller, [count, speed]) => {
        const frames: number[] = []
        let last = await new Promise(requestAnimationFrame)
        while (frames.length < count) {
          if (scroller.scrollTop === 0) scroller.scrollTop = scroller.scrollHeight
          else scroller.scrollTop -= speed
          const now = await new Promise(requestAnimationFrame)
          frames.push(now - last)
          last = now
        }
        return frames
      },
      [count, speed] as const,
    )
  return { page, move }
}
