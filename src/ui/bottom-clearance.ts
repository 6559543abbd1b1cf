const PROPERTY = '--qu-bottom-clearance'

/** What covers the bottom of the page, the newest last. Only the newest is measured. */
const covering: HTMLElement[] = []

function measure(): void {
  const topmost = covering[covering.length - 1]
  if (!topmost) return
  const clearance = Math.round(window.innerHeight - topmost.getBoundingClientRect().top)
  document.documentElement.style.setProperty(PROPERTY, `${Math.max(0, clearance)}px`)
}

/** How much of the page's bottom a composer covers: what floats there stays above it. */
export const bottomClearance = {
  measure,

  /** Counts the element as covering until the returned function is called. */
  register(element: HTMLElement): () => void {
    covering.push(element)
    // An observer also tells of the first size, and costs no layout of its own.
    const sizes = new ResizeObserver(measure)
    sizes.observe(element)
    window.addEventListener('resize', measure)
    window.visualViewport?.addEventListener('resize', measure)
    return () => {
      sizes.disconnect()
      window.removeEventListener('resize', measure)
      window.visualViewport?.removeEventListener('resize', measure)
      covering.splice(covering.lastIndexOf(element), 1)
      if (covering.length === 0) document.documentElement.style.removeProperty(PROPERTY)
      measure()
    }
  },
}
