import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { addTexts } from '#core/language/language.ts'
import { hasDeviceConsent } from '#core/legal/consent.ts'
import type { LegalVersions } from '#core/legal/legal-versions.ts'
import en from '#i18n/auth/terms-sheet.en.ts'
import fa from '#i18n/auth/terms-sheet.fa.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import {
  bottomSheetClass,
  Sheet,
  SheetContent,
  SheetDescription,
  SheetTitle,
} from '#ui/overlays/Sheet.tsx'
import { ConsentCheckbox } from './ConsentCheckbox.tsx'
import type { LegalViewer } from './legal-route.ts'
import { TermsReadFailed } from './TermsReadFailed.tsx'

addTexts('auth', { en, fa })

interface TermsSheetProps {
  viewer: LegalViewer
  /** What is to be accepted, once that is known. */
  versions: LegalVersions | null
  /** There is something to accept. */
  ready: boolean
  busy?: boolean
  error?: string | null
  /** Given when the terms could not be read. */
  onRetry?: () => void
  onAccept: () => void
  secondary?: { label: string; onClick: () => void }
  /** Without it, only the buttons lead on. */
  onDismiss?: () => void
}

/** Asks for consent to the terms and the privacy policy. It is open for as long as it is drawn. */
export function TermsSheet({
  viewer,
  versions,
  ready,
  busy = false,
  error,
  onRetry,
  onAccept,
  secondary,
  onDismiss,
}: TermsSheetProps) {
  const { t } = useTranslation(['auth', 'common'])
  const [isChecked, setChecked] = useState(false)
  // A consent given on this device may be somebody else's. It does not count, but these terms are no news.
  const [isNews] = useState(() => !hasDeviceConsent(versions))
  return (
    <Sheet open onOpenChange={(open) => !open && !busy && onDismiss?.()}>
      <SheetContent
        side="bottom"
        hideClose
        data-testid="terms-sheet"
        className={`${bottomSheetClass} pt-6`}
      >
        <SheetTitle>{t(isNews ? 'terms.sheetTitle' : 'terms.askTitle')}</SheetTitle>
        <SheetDescription className="pb-3 pt-1">
          {t(isNews ? 'terms.sheetBody' : 'terms.askBody')}
        </SheetDescription>
        <ConsentCheckbox
          viewer={viewer}
          checked={isChecked}
          onChange={setChecked}
          disabled={!ready || busy}
        />
        {onRetry && (
          <div className="pt-2">
            <TermsReadFailed onRetry={onRetry} />
          </div>
        )}
        {error && (
          <p role="alert" className="pt-2 text-small text-error-text">
            {error}
          </p>
        )}
        <AppButton
          variant="primary"
          size="lg"
          block
          busy={busy}
          disabled={!ready || !isChecked}
          onClick={onAccept}
          className="mt-5 flex-none"
        >
          {busy ? t('terms.sheetSaving') : t('common:actions.continue')}
        </AppButton>
        {secondary && (
          <AppButton
            variant="text"
            block
            disabled={busy}
            onClick={secondary.onClick}
            className="mt-2 flex-none"
          >
            {secondary.label}
          </AppButton>
        )}
      </SheetContent>
    </Sheet>
  )
}
