import { useRef, useState } from 'react'

/** `alone` does nothing while earlier work runs. A failure of the work is passed on. */
export function useOneAtATime() {
  const [busy, setBusy] = useState(false)
  // Two taps in one frame both see the state as it was.
  const isRunning = useRef(false)

  async function alone(work: () => Promise<unknown>): Promise<void> {
    if (isRunning.current) return
    isRunning.current = true
    setBusy(true)
    try {
      await work()
    } finally {
      isRunning.current = false
      setBusy(false)
    }
  }

  return { busy, alone }
}
