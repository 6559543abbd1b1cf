import { type ReactNode, useEffect, useState } from 'react'
import { Navigate, useLocation } from 'react-router'
import {
  hasDeviceConsent,
  registrationTermsAccepted,
  setRegistrationTermsAccepted,
} from '#core/legal/consent.ts'
import { useLegalCurrent } from '#core/legal/use-legal-current.ts'
import { readPendingRegistration } from '#core/persona/pending-registration.ts'
import { decideRegistration } from './decisions.ts'

export function RegistrationGate({ children }: { children: ReactNode }) {
  // Whoever was let in stays: a later read that fails must not cost them what they have typed.
  const [isAdmitted, setAdmitted] = useState(registrationTermsAccepted)
  const isPending = readPendingRegistration() !== null
  const location = useLocation()
  const legal = useLegalCurrent(isPending && !isAdmitted)
  // Lets them in again when they come back from reading terms that are newer than their consent.
  useEffect(() => {
    if (isAdmitted) setRegistrationTermsAccepted(true)
  }, [isAdmitted])

  const decision = decideRegistration(isPending, isAdmitted, legal, hasDeviceConsent)
  if (decision === 'wait') return null
  if (decision === 'leave') {
    // Whoever has to accept newer terms does so at the sign-in, and then goes on here.
    return <Navigate to="/login" replace state={isPending ? { registering: location } : null} />
  }
  if (!isAdmitted) setAdmitted(true)
  return children
}
