import type { ReactNode } from 'react'
import { ErrorBoundary } from '../errors/ErrorBoundary.tsx'

/** A part of the page that may vanish when it fails, so that the rest goes on. */
export function SilentBoundary({ children }: { children: ReactNode }) {
  return <ErrorBoundary fallback={null}>{children}</ErrorBoundary>
}
