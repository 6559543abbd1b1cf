/** Scrolls to the element whose `ref` it is: what answers a tap may appear out of view. */
export function bringIntoView(element: HTMLElement | null): void {
  element?.scrollIntoView({ block: 'nearest' })
}
