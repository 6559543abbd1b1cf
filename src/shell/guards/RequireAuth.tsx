import type { ComponentType, ReactNode } from 'react'
import { Navigate, useLocation } from 'react-router'
import { useAuthStore } from '#core/session/page-session.ts'
import { AuthStateGate } from './AuthStateGate.tsx'

interface RequireAuthProps {
  /** The further guard of signed-in people, which visitors need not load. */
  SignedIn: ComponentType<{ children?: ReactNode }>
  children?: ReactNode
}

/** The guard of every page for signed-in people. */
export function RequireAuth({ SignedIn, children }: RequireAuthProps) {
  const userId = useAuthStore((state) => state.userId)
  return (
    <AuthStateGate>
      {(isAuthenticated) =>
        // Another tab can sign in somebody else: no screen of the one before may stay.
        isAuthenticated ? <SignedIn key={userId}>{children}</SignedIn> : <ToSignIn />
      }
    </AuthStateGate>
  )
}

/** Whoever was signed out while they paid has to come back to the page that completes their order. */
function ToSignIn() {
  const { pathname, search } = useLocation()
  const backTo = /[?&]order=/.test(search) ? pathname + search : undefined
  return <Navigate to="/login" replace state={{ backTo }} />
}
