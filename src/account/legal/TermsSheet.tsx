import { useState } from 'react'
import { useTranslation } from 'react-i18next'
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

interface TermsSheetProps {
  viewer: LegalViewer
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
  return (
    <Sheet open onOpenChange={(open) => !open && !busy && onDismiss?.()}>
      <SheetContent
        side="bottom"
        hideClose
        data-testid="terms-sheet"
        className={`${bottomSheetClass} pt-6`}
      >
        <SheetTitle>{t('terms.sheetTitle')}</SheetTitle>
        <SheetDescription className="pb-3 pt-1">{t('terms.sheetBody')}</SheetDescription>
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
