import type { Locator, Page } from '@playwright/test'

/**
 * The test tool presses faster than anybody can read, and now and then where it pressed last, which
 * the page takes for a slip. Here each of its presses lies long ago when the next one comes.
 */
export function pressUnhurriedly(page: Page) {
  return page.addInitScript(() => {
    // Enter brings a click as well.
    const last: Record<string, Event> = {}
    const note = (press: Event) => {
      last[press.type] = press
    }
    const age = (next: Event) => {
      for (const press of Object.values(last)) {
        if (!press.isTrusted && !next.isTrusted) continue
        Object.defineProperty(press, 'timeStamp', { value: Number.NEGATIVE_INFINITY })
      }
    }
    for (const type of ['pointerdown', 'keydown']) addEventListener(type, age, true)
    for (const type of ['click', 'keydown']) addEventListener(type, note, true)
  })
}

/**
 * Two taps on one place, as close together on a busy machine as on any other. The second comes once the
 * page holds what the first `brings`, as if a quick service had answered in between; or at the very moment in
 * which a control that waits for its answer is free again, whatever else is still to be drawn.
 */
export async function doubleTap(
  control: Locator,
  brings: string | { isFree: true } = '',
): Promise<void> {
  // By then it stands still.
  await control.click({ trial: true })
  await control.evaluate(async (element, brings) => {
    const { x, y, width, height } = element.getBoundingClientRect()
    const place = { clientX: x + width / 2, clientY: y + height / 2, bubbles: true, detail: 1 }
    const began = performance.now()
    const freed = new Promise<void>((resolve) => {
      const look = () => element.getAttribute('aria-disabled') === 'false' && resolve()
      new MutationObserver(look).observe(element, { attributeFilter: ['aria-disabled'] })
    })
    for (const later of [0, 50]) {
      const target = document.elementFromPoint(place.clientX, place.clientY)
      const down = new PointerEvent('pointerdown', place)
      const click = new MouseEvent('click', { ...place, cancelable: true })
      for (const event of [down, click]) {
        // A finger does not wait for what the first tap has drawn.
        Object.defineProperty(event, 'timeStamp', { value: began + later, configurable: true })
        target?.dispatchEvent(event)
      }
      if (typeof brings === 'object') await freed
      else
        do await new Promise((resolve) => setTimeout(resolve, 50))
        while (later === 0 && !document.body.innerHTML.includes(brings))
    }
    // The page would take a press that comes sooner for a third half.
    await new Promise((resolve) => setTimeout(resolve, 300))
  }, brings)
}
