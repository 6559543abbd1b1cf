import { useLayoutEffect, useState } from 'react'

/** The present time, as often as that is needed. For leaves only: each tick draws its owner again. */
export function useNow(everyMs: number, isNeeded = true): number {
  const [now, setNow] = useState(Date.now)
  // Before the paint: the time may have stood still for long.
  useLayoutEffect(() => {
    if (!isNeeded) return undefined
    setNow(Date.now())
    const timer = setInterval(() => setNow(Date.now()), everyMs)
    return () => clearInterval(timer)
  }, [everyMs, isNeeded])
  return now
}
