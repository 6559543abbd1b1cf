import type { ReactNode } from 'react'
import { Navigate, useLocation } from 'react-router'
import { AuthStateGate } from './AuthStateGate.tsx'

/** Whoever signs in here goes on to their home, or back to the page that `RequireAuth` had to close. */
export function SignedOutOnly({ children }: { children: ReactNode }) {
  const { state } = useLocation()
  return (
    <AuthStateGate>
      {(isAuthenticated) =>
        isAuthenticated ? <Navigate to={state?.backTo ?? '/'} replace /> : children
      }
    </AuthStateGate>
  )
}
