type Trail = readonly HTMLElement[]

/** For each overlay what had the focus before it, and before the overlay that it was opened from. */
const trails = new WeakMap<Element, Trail>()

/** Where the focus may go back to, the best place first. Ask before the overlay takes the focus. */
export function focusTrail(focused = document.activeElement): Trail {
  if (!(focused instanceof HTMLElement) || focused === document.body) return []
  // A menu is gone when what it opened closes, but it names the button that it belongs to.
  const menuButton = focused.closest('[role="menu"]')?.getAttribute('aria-labelledby')
  if (menuButton) return [focused, ...focusTrail(document.getElementById(menuButton))]
  const overlay = overlayAround(focused)
  // The overlay may delete what had the focus. Then the card or the list that it lay in takes the focus.
  const around = focused.parentElement?.closest<HTMLElement>(
    '[role="article"][tabindex],[tabindex="0"]',
  )
  return [focused, ...(around ? [around] : []), ...((overlay && trails.get(overlay)) ?? [])]
}

/** The overlay that an element lies in, even one that has left the page since. */
export function overlayAround(start: Element | null): Element | null {
  let element = start
  while (element && !trails.has(element)) element = element.parentElement
  return element
}

export function keepFocusTrail(overlay: Element, trail: Trail): void {
  trails.set(overlay, trail)
}

const isLeaving = (element: Element) =>
  element.closest('[data-slot$="-content"][data-state="closed"]') !== null

/** Gives the focus back when an overlay goes, unless another one has it by now. */
export function returnFocus(overlay: Element): void {
  const focused = document.activeElement
  if (focused && focused !== document.body && !overlay.contains(focused)) return
  const target = trails.get(overlay)?.find((it) => it.isConnected && !isLeaving(it))
  target?.focus({ preventScroll: true })
}
