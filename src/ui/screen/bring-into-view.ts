/** Somebody has moved the page since they pressed something: they read elsewhere by now. */
let isElsewhere = false
globalThis.addEventListener?.('click', () => (isElsewhere = false), true)
for (const type of ['wheel', 'touchmove'] as const) {
  const moved = () => (isElsewhere = true)
  globalThis.addEventListener?.(type, moved, { capture: true, passive: true })
}

export const isReadingElsewhere = () => isElsewhere

/**
 * Scrolls to the element whose `ref` it is: what answers a tap may appear out of view. What comes later must not
 * move the page under a finger.
 */
export function bringIntoView(element: HTMLElement | null): void {
  if (!isElsewhere) element?.scrollIntoView({ block: 'nearest' })
}
