import type { ComponentType, ReactNode } from 'react'
import { Navigate, useLocation } from 'react-router'
import { useIdentityMe } from '#core/cache/identity.ts'
import { type LegalVersions, legalReacceptVersions } from '#core/legal/legal-versions.ts'
import { useAppLockStore } from '#core/lock/app-lock-store.ts'
import { useShellNavigation } from '#core/navigation/shell-navigation.ts'
import { usePageArrival } from '#ui/screen/page-arrival.ts'
import { decideAccountSetup, isLegalPage } from './decisions.ts'

interface SignedInProps {
  children?: ReactNode
  /** Lies over the page while the account has to accept new terms. */
  TermsGate: ComponentType<{ versions: LegalVersions }>
}

/** The pages of whoever is signed in, once their account needs nothing first. */
export function SignedIn({ children, TermsGate }: SignedInProps) {
  const { pathname } = useLocation()
  const { data: me } = useIdentityMe()
  const isLocked = useAppLockStore((state) => state.locked)
  useShellNavigation()
  usePageArrival()

  const firstGoTo = decideAccountSetup(pathname, me)
  if (firstGoTo) return <Navigate to={firstGoTo} replace />

  const versions = isLegalPage(pathname) ? null : legalReacceptVersions(me)
  return (
    <>
      {children}
      {versions && !isLocked && <TermsGate versions={versions} />}
    </>
  )
}
