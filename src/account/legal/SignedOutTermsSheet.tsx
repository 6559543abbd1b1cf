import { useEffect } from 'react'
import { refreshDeviceConsent, setPendingLegal } from '#core/legal/consent.ts'
import {
  type LegalVersions,
  legalVersionsKey,
  sameLegalVersions,
} from '#core/legal/legal-versions.ts'
import { useLegalCurrent } from '#core/legal/use-legal-current.ts'
import { TermsSheet } from './TermsSheet.tsx'

interface SignedOutTermsSheetProps {
  onAccepted: () => void
  onDismiss: () => void
  /** There are no terms to accept after all. */
  onOff: () => void
  /** The published versions are those that the service has refused already. */
  onRefusedAgain: () => void
  refused: LegalVersions | null
}

/** Asks somebody who is still registering for consent to the terms. */
export function SignedOutTermsSheet({
  onAccepted,
  onDismiss,
  onOff,
  onRefusedAgain,
  refused,
}: SignedOutTermsSheetProps) {
  const legal = useLegalCurrent()
  const current = legal.status === 'on' ? legal.current : null
  const isOff = legal.status === 'off'
  const isRefused = sameLegalVersions(current, refused)

  // biome-ignore lint/correctness/useExhaustiveDependencies: said once, not at every drawing.
  useEffect(() => {
    if (isOff) onOff()
    else if (isRefused) onRefusedAgain()
  }, [isOff, isRefused])

  if (isOff || isRefused) return null

  function accept() {
    if (current) {
      setPendingLegal(current)
      refreshDeviceConsent(current)
    }
    onAccepted()
  }

  return (
    <TermsSheet
      key={current ? legalVersionsKey(current) : legal.status}
      viewer="signedOut"
      versions={current}
      ready={current !== null}
      onRetry={legal.status === 'failed' ? legal.reload : undefined}
      onAccept={accept}
      onDismiss={onDismiss}
    />
  )
}
