import type { ComponentType, ReactNode } from 'react'
import { Navigate, useLocation } from 'react-router'
import { payerOf } from '#core/account/orders.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { AuthStateGate } from './AuthStateGate.tsx'

interface RequireAuthProps {
  /** The further guard of signed-in people, which visitors need not load. */
  SignedIn: ComponentType<{ children?: ReactNode }>
  children?: ReactNode
}

/**
 * The guard of every page for signed-in people. One that completes an order is its payer's alone: the next
 * person would join there in their own name.
 */
export function RequireAuth({ SignedIn, children }: RequireAuthProps) {
  const userId = useAuthStore((state) => state.userId)
  const { pathname, search } = useLocation()
  const orderId = new URLSearchParams(search).get('order')
  const payer = orderId && payerOf(orderId)
  return (
    <AuthStateGate>
      {(isAuthenticated) => {
        // Whoever was signed out while they paid has to come back here.
        const backTo = payer ? pathname + search : undefined
        if (!isAuthenticated) return <Navigate to="/login" replace state={{ backTo }} />
        if (payer && payer !== userId) return <Navigate to="/" replace />
        // Another tab can sign in somebody else: no screen of the one before may stay.
        return <SignedIn key={userId}>{children}</SignedIn>
      }}
    </AuthStateGate>
  )
}
