import { type ReactNode, useEffect, useState } from 'react'
import { useAuth } from '#core/persona/use-auth.ts'
import { SplashScreen } from '#ui/splash/SplashScreen.tsx'

/** Shorter, the splash would only flicker. */
const SPLASH_MIN_MS = 2000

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
    }, SPLASH_MIN_MS)
    return () => clearTimeout(timer)
  }, [])

  if (!isOpen && !isSplashDue && !isHydrating && !isLoading) setOpen(true)
  return isOpen ? children(isAuthenticated) : <SplashScreen />
}
