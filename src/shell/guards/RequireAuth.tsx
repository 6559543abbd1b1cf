import type { ComponentType, ReactNode } from 'react'
import { Navigate, useLocation } from 'react-router'
import { useIdentityMe } from '#core/cache/identity.ts'
import { type LegalVersions, legalReacceptVersions } from '#core/legal/legal-versions.ts'
import { useAppLockStore } from '#core/lock/app-lock-store.ts'
import { useShellNavigation } from '#core/navigation/shell-navigation.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { AuthStateGate } from './AuthStateGate.tsx'
import { decideAccountSetup, isLegalPage } from './decisions.ts'

interface RequireAuthProps {
  children?: ReactNode
  /** Lies over the page while the account has to accept new terms. */
  TermsGate?: ComponentType<{ versions: LegalVersions }>
}

/** The guard of every page for signed-in people. */
export function RequireAuth(props: RequireAuthProps) {
  const userId = useAuthStore((state) => state.userId)
  return (
    <AuthStateGate>
      {(isAuthenticated) =>
        // Another tab can sign in somebody else: no screen of the one before may stay.
        isAuthenticated ? <SignedIn key={userId} {...props} /> : <Navigate to="/login" replace />
      }
    </AuthStateGate>
  )
}

function SignedIn({ children, TermsGate }: RequireAuthProps) {
  const { pathname } = useLocation()
  const { data: me } = useIdentityMe()
  const isLocked = useAppLockStore((state) => state.locked)
  useShellNavigation()

  const firstGoTo = decideAccountSetup(pathname, me)
  if (firstGoTo) return <Navigate to={firstGoTo} replace />

  const versions = isLegalPage(pathname) ? null : legalReacceptVersions(me)
  return (
    <>
      {children}
      {TermsGate && versions && !isLocked && <TermsGate versions={versions} />}
    </>
  )
}
