import { type ReactNode, Suspense, useEffect, useState } from 'react'
import { SilentBoundary } from './SilentBoundary.tsx'

/**
 * What is in a file of its own is fetched once the page stands: it delays nothing, and is there when
 * somebody opens it.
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
