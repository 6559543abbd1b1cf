/**
 * Whoever keeps something that a reload would destroy — unsent text, a running upload, a call —
 * holds the page meanwhile. The page reloads by itself only while nobody does.
 */
let holders = 0

/** Holds the page until the returned function is called. */
export function holdPage(): () => void {
  let held = true
  holders++
  return () => {
    if (held) holders--
    held = false
  }
}

export function isPageHeld(): boolean {
  return holders > 0
}
