import { useEffect, useState } from 'react'
import {
  getPendingLegal,
  hasDeviceConsent,
  recordDeviceConsent,
  setPendingLegal,
  setRegistrationTermsAccepted,
} from '#core/legal/consent.ts'
import { sameLegalVersions } from '#core/legal/legal-versions.ts'
import { useLegalCurrent } from '#core/legal/use-legal-current.ts'
import { type Acceptance, isConsentGiven } from './first-run.ts'

/** The terms are asked for once the page has been seen: until then it needs the network for itself. */
const FIRST_SIGHT_MS = 100

/** Whether this person has accepted what is published, and the way to do it. */
export function useConsent() {
  const [isSeen, setSeen] = useState(false)
  useEffect(() => {
    const timer = setTimeout(setSeen, FIRST_SIGHT_MS, true)
    return () => clearTimeout(timer)
  }, [])
  const legal = useLegalCurrent(isSeen)
  const [accepted, setAccepted] = useState<Acceptance>(() => ({
    versions: getPendingLegal(),
    whileOff: false,
  }))
  const { status } = legal
  const current = legal.status === 'on' ? legal.current : null
  const isGiven = isConsentGiven(legal, accepted, hasDeviceConsent)

  // The versions travel with the code, and the consent opens the registration.
  useEffect(() => {
    if (status !== 'on' && status !== 'off') return
    setPendingLegal(sameLegalVersions(accepted.versions, current) ? current : null)
    setRegistrationTermsAccepted(isGiven)
  }, [status, current, accepted, isGiven])

  function accept() {
    setAccepted({ versions: current, whileOff: status === 'off' })
    recordDeviceConsent(current)
  }

  return { legal, isGiven, accept }
}
