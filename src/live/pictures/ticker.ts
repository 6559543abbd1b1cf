const PERIOD_MS = 1000

const callbacks = new Set<() => void>()
let timer: ReturnType<typeof setInterval> | undefined

function tick(): void {
  if (globalThis.document?.visibilityState === 'hidden') return
  for (const callback of [...callbacks]) {
    try {
      callback()
    } catch (error) {
      console.error('A callback of the ticker failed:', error)
    }
  }
}

/** One timer for all pictures on the page, however many people there are. */
export function onVisibleSecond(callback: () => void): () => void {
  if (callbacks.size === 0) timer = setInterval(tick, PERIOD_MS)
  callbacks.add(callback)
  return () => {
    callbacks.delete(callback)
    if (callbacks.size === 0) clearInterval(timer)
  }
}
