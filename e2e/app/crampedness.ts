import type { Page } from '@playwright/test'

/** What nobody can press or read here, however they scroll. The page is left scrolled. */
export function crampedOn(page: Page): Promise<string[]> {
  return page.evaluate(async () => {
    // A sheet that still slides in has its buttons below the edge.
    const moves = document
      .getAnimations()
      .filter(({ effect }) => effect?.getComputedTiming().endTime !== Number.POSITIVE_INFINITY)
    await Promise.allSettled(moves.map((move) => move.finished))

    const CONTROLS = 'a[href], button, input, textarea, select, [role="button"], [tabindex="0"]'
    const isSeen = (element: Element) =>
      element.checkVisibility({ visibilityProperty: true }) && !element.closest('[inert]')
    const nameOf = (element: Element) =>
      `${element.tagName.toLowerCase()} "${element.getAttribute('aria-label') ?? element.textContent?.trim().slice(0, 60)}"`
    const seen = (selector: string) => [...document.querySelectorAll(selector)].filter(isSeen)

    // An open sheet or dialog keeps everybody from the page behind it.
    const overlay = seen('[role="dialog"], [role="alertdialog"]').at(-1)
    const controls = seen(CONTROLS).filter(
      (control) =>
        (!overlay || overlay.contains(control)) &&
        !control.matches(':disabled, [aria-hidden="true"], [aria-hidden="true"] *, .sr-only'),
    )

    function isOutOfReach(control: Element): boolean {
      control.scrollIntoView({ block: 'center', inline: 'center', behavior: 'instant' })
      const { left, right, top, bottom } = control.getBoundingClientRect()
      const [x, y] = [(left + right) / 2, (top + bottom) / 2]
      if (left < -1 || right > innerWidth + 1 || y < 0 || y > innerHeight) return true
      const hit = document.elementFromPoint(x, y)
      const label = (control as HTMLInputElement).labels?.[0]
      return !hit || !(control.contains(hit) || hit.contains(control) || label?.contains(hit))
    }

    /** A line that is cut before its third letter, or a word that stands in a column of letters. */
    function isUnreadable(text: Text): boolean {
      const { data, parentElement: element } = text
      if (data.trim().length < 4 || !element || !isSeen(element)) return false
      if (element.closest('.sr-only, [aria-hidden="true"], svg')) return false
      const { fontSize, textOverflow } = getComputedStyle(element)
      const isCut = textOverflow === 'ellipsis' && element.scrollWidth > element.clientWidth + 1
      if (isCut) return element.clientWidth < Number.parseFloat(fontSize) * 2.5
      const range = document.createRange()
      range.selectNodeContents(text)
      const lines = new Set([...range.getClientRects()].map(({ top }) => Math.round(top)))
      return lines.size > data.trim().split(/[\s\u200c/@.·-]+/).length + 1
    }
    const texts: Text[] = []
    const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
    while (walker.nextNode()) texts.push(walker.currentNode as Text)

    return [
      ...controls.filter(isOutOfReach).map((control) => `out of reach: ${nameOf(control)}`),
      ...texts.filter(isUnreadable).map(({ data }) => `unreadable: ${data}`),
    ]
  })
}
