import { type ReactNode, useEffect, useState } from 'react'
import { useAuth } from '#core/persona/use-auth.ts'
import { SplashScreen } from '#ui/splash/SplashScreen.tsx'

/** Shorter, the splash would only flicker. */
const SPLASH_MIN_MS = 2000

let isSplashServed = false

interface AuthStateGateProps {
  /** What lies behind this gate only leads to another, which then needs no splash of its own. */
  leadsOn?: boolean
  children: (isAuthenticated: boolean) => ReactNode
}

/** Shows the splash until it is known whether somebody is signed in; once, not again. */
export function AuthStateGate({ leadsOn = false, children }: AuthStateGateProps) {
  const { isAuthenticated, isHydrating, isLoading } = useAuth()
  const [isSplashDue, setSplashDue] = useState(!isSplashServed)
  const [isOpen, setOpen] = useState(false)

  useEffect(() => {
    const timer = setTimeout(() => setSplashDue(false), SPLASH_MIN_MS)
    return () => clearTimeout(timer)
  }, [])

  useEffect(() => {
    isSplashServed = leadsOn && isOpen
  }, [leadsOn, isOpen])

  if (!isOpen && !isSplashDue && !isHydrating && !isLoading) setOpen(true)
  return isOpen ? children(isAuthenticated) : <SplashScreen />
}
