import { type ReactNode, Suspense, useEffect, useState } from 'react'
import { SilentBoundary } from './SilentBoundary.tsx'

/**
 * Draws parts that are files of their own only once the page stands: fetching them delays nothing, and
 * they are there when somebody opens them.
 */
export function AfterPaint({ children }: { children: ReactNode }) {
  const [isPainted, setPainted] = useState(false)
  useEffect(() => {
    const frame = requestAnimationFrame(() => setPainted(true))
    return () => cancelAnimationFrame(frame)
  }, [])
  return (
    isPainted && (
      <SilentBoundary>
        <Suspense>{children}</Suspense>
      </SilentBoundary>
    )
  )
}
