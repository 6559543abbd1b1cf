import type { CDPSession, Locator, Page } from '@playwright/test'
import { expect, test as journey } from '../shared/fixtures.ts'

/** What `drawRows` takes a developer's machine, and one four times slower: a phone that was cheap once. */
const ON_PHONE_MS = 4 * 10.3

/** As in a journey, but with the browser's own clock: a replaced one would be measured, too. */
export const test = journey.extend({
  page: async ({ context, pageErrors }, use) => {
    const page = await context.newPage()
    page.on('pageerror', (error) => pageErrors.push(error))
    await use(page)
  },
})

/** Puts a figure into the table. */
export function note(what: string, measured: number, unit: string, limit?: number): void {
  const show = (value?: number) =>
    value === undefined ? '' : `${Number(value.toFixed(1))} ${unit}`
  const description = JSON.stringify([what, show(measured), show(limit)])
  test.info().annotations.push({ type: 'figure', description })
}

/** Puts a figure into the table, and fails when it is over its limit. */
export function report(what: string, measured: number, limit: number, unit: string): void {
  note(what, measured, unit, limit)
  expect.soft(measured, what).toBeLessThanOrEqual(limit)
}

interface Brake {
  session: CDPSession
  /** How many times slower the browser is told to be. */
  rate: number
}

const brakes = new WeakMap<Page, Brake>()

/**
 * Makes the page as slow as that phone. The browser's brake does more than it is told, by the hour
 * and the machine, and a machine has slow minutes of its own: so it is tightened or loosened until a
 * piece of work takes here and now what it takes there. Whoever measures for long calls this again
 * between two measurements.
 */
export async function slowDown(page: Page): Promise<void> {
  const brake = brakes.get(page) ?? { session: await page.context().newCDPSession(page), rate: 3 }
  brakes.set(page, brake)
  for (let tries = 0; tries < 8; tries++) {
    const { session, rate } = brake
    await session.send('Emulation.setCPUThrottlingRate', { rate })
    const pace = await paceOf(page)
    if (Math.abs(pace - 1) < 0.1) return
    brake.rate = Math.min(Math.max(rate * pace, 1), 8)
  }
}

/** Whether a page that was slowed down is still about as slow, and the machine in the same mood. */
export const keepsPace = async (page: Page): Promise<boolean> =>
  Math.abs((await paceOf(page)) - 1) < 0.25

/** How many times faster than that phone the page is. */
const paceOf = async (page: Page): Promise<number> =>
  ON_PHONE_MS / medianOf(await page.evaluate(drawRows))

/** How many milliseconds the page needs to make, style and lay out some rows, time and again. */
async function drawRows(): Promise<number[]> {
  const durations: number[] = []
  while (durations.length < 5) {
    await new Promise((resolve) => setTimeout(resolve, 10))
    const start = performance.now()
    const box = document.createElement('div')
    box.style.cssText = 'position:fixed;inset:0;visibility:hidden'
    for (let row = 0; row < 80; row++) {
      const line = document.createElement('p')
      for (let word = 0; word < 8; word++) {
        const part = document.createElement('span')
        part.textContent = `${row} ${word} یک روز آرام`
        line.append(part)
      }
      box.append(line)
    }
    document.body.append(box)
    box.getBoundingClientRect()
    box.remove()
    durations.push(performance.now() - start)
  }
  return durations
}

export const medianOf = (values: readonly number[]): number =>
  [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN

export interface Watched {
  /** The length of each frame, in milliseconds. */
  frames: number[]
  /** By how many pixels the messages moved other than the reader moved them, at worst. */
  jump: number
}

/** Scrolls up by so many pixels a frame, for so many frames or until the list holds this text. */
export function readBack(
  list: Locator,
  first: string,
  speed: number,
  most: number,
): Promise<Watched> {
  return list.evaluate(
    (scroller, [first, speed, most]) => {
      const { port1, port2 } = new MessageChannel()
      const seen = { frames: [] as number[], jump: 0 }
      let last: number | undefined
      let row: Element | undefined
      let place = 0

      return new Promise<Watched>((resolve) => {
        // A message that is posted in a frame arrives when the frame has been painted.
        const nextFrame = () =>
          requestAnimationFrame((now) => {
            if (last !== undefined) seen.frames.push(now - last)
            last = now
            port2.postMessage(null)
          })
        port1.onmessage = () => {
          if (row?.isConnected) {
            const moved = Math.abs(Math.round(row.getBoundingClientRect().top - place))
            seen.jump = Math.max(seen.jump, moved)
          }
          const rows = [...scroller.querySelectorAll('[data-index]')]
          // To read all rows in each frame would itself cost the page a part of the frame.
          const isThere = rows.slice(0, 5).some(({ textContent }) => textContent?.includes(first))
          if (isThere || seen.frames.length >= most) {
            resolve(seen)
            return
          }
          scroller.dispatchEvent(new Event('wheel'))
          scroller.scrollTop -= speed
          // Of a finger's movement the page hears before anything else; of a script's, too late.
          scroller.dispatchEvent(new Event('scroll'))
          row = rows[Math.floor(rows.length / 2)]
          place = row?.getBoundingClientRect().top ?? 0
          nextFrame()
        }
        nextFrame()
      })
    },
    [first, speed, most] as const,
  )
}

/**
 * Waits at the top for the older messages, again and again, until the list begins with this text.
 * By how many pixels did the messages move, at worst, that stood there?
 */
export function waitAtTop(list: Locator, first: string): Promise<number> {
  return list.evaluate(async (scroller, first) => {
    const { port1, port2 } = new MessageChannel()
    const painted = () =>
      new Promise<void>((resolve) => {
        port1.onmessage = () => resolve()
        requestAnimationFrame(() => port2.postMessage(null))
      })
    let movement = 0
    while (!scroller.textContent?.includes(first)) {
      scroller.scrollTop = 0
      await painted()
      // The upper edge of the first may move: it can lose its sender's name.
      const placeOf = (row: Element) => row.getBoundingClientRect().bottom
      const inView = [...scroller.querySelectorAll('[data-index]')]
        .map((row) => ({ row, place: placeOf(row) }))
        .filter(({ place }) => place <= placeOf(scroller))
      for (let later = 0; later < 10; later += scroller.scrollTop > 0 ? 1 : 0) {
        await painted()
        const moves = inView.map(({ row, place }) => Math.abs(Math.round(placeOf(row) - place)))
        movement = Math.max(movement, ...moves)
        if (scroller.textContent?.includes(first)) break
      }
    }
    return movement
  }, first)
}
