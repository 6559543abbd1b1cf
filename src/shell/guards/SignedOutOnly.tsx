import type { ReactNode } from 'react'
import { Navigate } from 'react-router'
import { AuthStateGate } from './AuthStateGate.tsx'

export function SignedOutOnly({ children }: { children: ReactNode }) {
  return (
    <AuthStateGate>
      {(isAuthenticated) => (isAuthenticated ? <Navigate to="/" replace /> : children)}
    </AuthStateGate>
  )
}
