/**
 * As the `ref` of a stage, where notices come often: over it they leave the keys of the header, and those beside it,
 * free.
 */
export function keepNoticesOver(stage: HTMLElement | null) {
  if (!stage) return
  const { style } = document.documentElement
  const place = () => {
    const { top, right, width } = stage.getBoundingClientRect()
    style.setProperty('--qu-toaster-inset', width ? `${top}px ${innerWidth - right}px 0 0` : '0')
  }
  const sizes = new ResizeObserver(place)
  sizes.observe(stage)
  return () => {
    sizes.disconnect()
    style.removeProperty('--qu-toaster-inset')
  }
}
