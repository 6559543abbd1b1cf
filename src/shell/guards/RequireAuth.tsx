import type { ComponentType, ReactNode } from 'react'
import { Navigate } from 'react-router'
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
        isAuthenticated ? (
          <SignedIn key={userId}>{children}</SignedIn>
        ) : (
          <Navigate to="/login" replace />
        )
      }
    </AuthStateGate>
  )
}
