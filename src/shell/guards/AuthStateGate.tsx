import { type ReactNode, useEffect, useState } from 'react'
import { useAuth } from '#core/persona/use-auth.ts'
import { SplashScreen } from '#ui/splash/SplashScreen.tsx'

/** Shorter, the splash would only flicker. */
const SPLASH_MIN_MS = 2000

/** The splash stands since the page was first painted, which on a poor line is long before this runs. */
function shownForMs(): number {
  const [paint] = performance.getEntriesByName('first-contentful-paint')
  return paint ? performance.now() - paint.startTime : 0
}

/** One gate may lead to the next, and nobody should wait at both. */
let isSplashServed = false

/** Shows the splash until it is known whether somebody is signed in; once, not again. */
export function AuthStateGate({ children }: { children: (isAuthenticated: boolean) => ReactNode }) {
  const { isAuthenticated, isHydrating, isLoading } = useAuth()
  const [isSplashDue, setSplashDue] = useState(!isSplashServed)
  const [isOpen, setOpen] = useState(false)

  useEffect(() => {
    const timer = setTimeout(() => {
      isSplashServed = true
      setSplashDue(false)
    }, SPLASH_MIN_MS - shownForMs())
    return () => clearTimeout(timer)
  }, [])

  if (!isOpen && !isSplashDue && !isHydrating && !isLoading) setOpen(true)
  return isOpen ? children(isAuthenticated) : <SplashScreen />
}
