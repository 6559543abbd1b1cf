/** Scrolls the page of a layout to its top, and every list in it. */
export function scrollShellToTop(): void {
  const outlet = document.querySelector('[data-shell-outlet]')
  if (!outlet) return
  const behavior = matchMedia('(prefers-reduced-motion: reduce)').matches ? 'auto' : 'smooth'
  for (const element of [outlet, ...Array.from(outlet.querySelectorAll('*'))]) {
    if (element.scrollTop > 0) element.scrollTo({ top: 0, behavior })
  }
}
