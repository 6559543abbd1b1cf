/** For a `ref`: what answers a tap may appear where the page is not scrolled to. */
export function bringIntoView(element: HTMLElement | null): void {
  element?.scrollIntoView({ block: 'nearest' })
}
