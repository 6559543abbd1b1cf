import type { ReactNode } from 'react'
import { Navigate, useLocation } from 'react-router'
import { AuthStateGate } from './AuthStateGate.tsx'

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
