import { useTranslation } from 'react-i18next'
import { useLocation, useNavigate, useParams } from 'react-router'
import { addTexts } from '#core/language/language.ts'
import { useLegalCurrent } from '#core/legal/use-legal-current.ts'
import en from '#i18n/settings/legal.en.ts'
import fa from '#i18n/settings/legal.fa.ts'
import { Chip } from '#ui/controls/Chip.tsx'
import { ScreenHeader } from '#ui/screen/ScreenHeader.tsx'
import { statusBarRoom } from '#ui/screen/status-bar-room.ts'
import { ReadFailed } from '#ui/status/ReadFailed.tsx'
import { LegalServerText } from './LegalServerText.tsx'

addTexts('settings', { en, fa })

/** Where "back" leads for whoever did not come from a page of the client. */
function backTarget(path: string): string {
  if (path.startsWith('/login/')) return '/login'
  return path.startsWith('/practitioner') ? '/practitioner/settings' : '/settings'
}

/** The published terms or privacy policy, for everybody: signed in or not. */
export function LegalDocumentPage() {
  const { t } = useTranslation('settings')
  const navigate = useNavigate()
  const { pathname, state } = useLocation()
  const isPrivacy = useParams().doc === 'privacy'
  const isSignedOut = pathname.startsWith('/login/')

  const goBack = () => {
    if (state?.back === true) void navigate(-1)
    // A practitioner's way back from the settings is their history: it must not lead here again.
    else void navigate(backTarget(pathname), { replace: true })
  }

  return (
    <main className={`mx-auto w-full max-w-[40rem] ${statusBarRoom(pathname)}`}>
      <ScreenHeader
        title={t(isPrivacy ? 'v1.privacyTitle' : 'v1.termsTitle')}
        onBack={goBack}
        backLabel={t(isSignedOut ? 'v1.legalBackToLoginAria' : 'v1.legalBackAria')}
      />
      <div className="px-gutter pb-10 pt-2">
        <LegalDocument isPrivacy={isPrivacy} />
      </div>
    </main>
  )
}

function LegalDocument({ isPrivacy }: { isPrivacy: boolean }) {
  const { t } = useTranslation(['settings', 'common', 'auth'])
  const legal = useLegalCurrent()
  if (legal.status === 'on') {
    const { termsUrl, privacyUrl, lang } = legal.current
    return <LegalServerText address={isPrivacy ? privacyUrl : termsUrl} language={lang} />
  }
  if (legal.status === 'failed')
    return <ReadFailed message={t('auth:terms.readFailed')} onRetry={legal.reload} />
  if (legal.status === 'loading') return <p role="status">{t('common:states.loading')}</p>
  return (
    <>
      <Chip>{t('v1.legalPendingChip')}</Chip>
      <p className="mt-3 text-text-secondary">{t('v1.legalPendingNote')}</p>
    </>
  )
}
