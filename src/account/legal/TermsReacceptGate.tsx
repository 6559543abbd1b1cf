import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { identityMeQueryKey, invalidateIdentityMe } from '#core/cache/identity.ts'
import { queryClient } from '#core/cache/query-client.ts'
import { refreshDeviceConsent } from '#core/legal/consent.ts'
import { acceptLegal, TermsNotAcceptedError } from '#core/legal/legal-client.ts'
import { type LegalVersions, legalVersionsKey } from '#core/legal/legal-versions.ts'
import { isInSight, onSightChange } from '#core/lock/in-sight.ts'
import { usePersonas } from '#core/persona/active-persona.ts'
import { currentAccessToken, session } from '#core/session/page-session.ts'
import { TermsSheet } from './TermsSheet.tsx'

/** Sends the acceptance; true when the account has been read again since. */
async function sendAcceptance(token: string, versions: LegalVersions): Promise<boolean> {
  try {
    if ((await acceptLegal(token, versions)) === 'accepted') refreshDeviceConsent(versions)
  } catch (error) {
    // The service has other versions by now; the account names them.
    if (!(error instanceof TermsNotAcceptedError)) {
      // It may have been made all the same. Not awaited: without a network, nothing is read.
      void invalidateIdentityMe()
      return false
    }
  }
  await invalidateIdentityMe()
  return queryClient.getQueryState(identityMeQueryKey)?.status === 'success'
}

/** Lies over every page while the account has to accept newer terms. */
export function TermsReacceptGate({ versions }: { versions: LegalVersions }) {
  const { t } = useTranslation(['auth', 'common'])
  const navigate = useNavigate()
  const viewer = usePersonas().active ?? 'guardian'
  const [isBusy, setBusy] = useState(false)
  const [hasFailed, setFailed] = useState(false)
  const [sentKey, setSentKey] = useState<string>()
  const key = legalVersionsKey(versions)
  /** The service took the acceptance, and still asks for it. */
  const isRefused = sentKey === key
  // They may have been accepted in another tab, or on another device.
  useEffect(() => onSightChange(() => isInSight() && void invalidateIdentityMe()), [])

  async function accept() {
    const token = currentAccessToken()
    if (isBusy || isRefused || !token) return
    setBusy(true)
    setFailed(false)
    if (await sendAcceptance(token, versions)) setSentKey(key)
    else setFailed(true)
    setBusy(false)
  }

  async function logOut() {
    setBusy(true)
    try {
      await session.logout()
    } finally {
      setBusy(false)
      void navigate('/login', { replace: true })
    }
  }

  const failure = hasFailed ? t('terms.sheetFailed') : null
  return (
    <TermsSheet
      key={key}
      viewer={viewer}
      versions={versions}
      ready={!isRefused}
      busy={isBusy}
      error={isRefused ? t('terms.refusedAgain') : failure}
      onAccept={() => void accept()}
      secondary={{ label: t('common:actions.logOut'), onClick: () => void logOut() }}
    />
  )
}
