/**
 * Whoever keeps something that a reload would destroy — unsent text, a running upload, a call —
 * holds the page meanwhile. The page reloads by itself only while nobody does, and the browser asks
 * before the person leaves it.
 */
let holders = 0

function askFirst(event: BeforeUnloadEvent): void {
  event.preventDefault()
  // Chromium before 119 asks only for this.
  event.returnValue = true
}

/** Holds the page until the returned function is called. */
export function holdPage(): () => void {
  let held = true
  // Listens only while it must: some browsers keep no page that does so ready for the way back.
  if (holders++ === 0) globalThis.addEventListener?.('beforeunload', askFirst)
  return () => {
    if (held && --holders === 0) globalThis.removeEventListener?.('beforeunload', askFirst)
    held = false
  }
}

export function isPageHeld(): boolean {
  return holders > 0
}
