const FIRST_WAIT_MS = 5_000
/** Without a limit the pauses would double until they reach 24 days: a timer set for longer runs at once. */
const LONGEST_WAIT_MS = 600_000

/**
 * The pauses between attempts at what has to come in the end. Each call waits until the device is back
 * online, or for a while, as a bad connection often does not count as none; each time for twice as long.
 */
export function createNextChance(): () => Promise<void> {
  let patience = FIRST_WAIT_MS
  return () =>
    new Promise((resolve) => {
      const goOn = () => {
        clearTimeout(timer)
        removeEventListener('online', goOn)
        resolve()
      }
      const timer = setTimeout(goOn, patience)
      addEventListener('online', goOn)
      patience = Math.min(2 * patience, LONGEST_WAIT_MS)
    })
}

/** Fetches a file of the client that the page cannot do without, as often as it takes. */
export async function untilFetched<Value>(fetchFile: () => Promise<Value>): Promise<Value> {
  const nextChance = createNextChance()
  for (;;) {
    try {
      return await fetchFile()
    } catch {
      await nextChance()
    }
  }
}
