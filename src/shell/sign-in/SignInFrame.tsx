import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { setLanguage } from '#core/language/language.ts'
import { usePhoneRemoval } from '#core/notifications/phone-removal.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { BrandWordmark } from '#ui/brand/BrandWordmark.tsx'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { useKeyboard } from '#ui/overlays/keyboard.ts'
import { lazyPart } from '#ui/screen/lazy-part.ts'

const SignedOutNotice = lazyPart(() =>
  import('./SignedOutNotice.tsx').then((m) => m.SignedOutNotice),
)

/**
 * The page around each step. On a phone the card rests on the bottom edge, near the thumb, and rides
 * up with the keyboard; on larger screens it stands in the middle, below the mark.
 */
export function SignInFrame({ children }: { children: ReactNode }) {
  const { t, i18n } = useTranslation(['auth', 'common'])
  const otherLanguage = i18n.language === 'fa' ? 'en' : 'fa'
  const { open, overlap } = useKeyboard()
  const { isUnconfirmed } = usePhoneRemoval()
  const wasEnded = useAuthStore((state) => state.wasEnded)
  return (
    <main
      style={{ minHeight: overlap ? `calc(var(--qu-viewport-h) - ${overlap}px)` : undefined }}
      className="grid min-h-screen grid-rows-[auto_1fr_auto] bg-page bg-[radial-gradient(24rem_20rem_at_50%_31%,var(--qu-cream)_0,transparent_100%)] pt-safe-top medium:grid-rows-[auto_1fr_auto_1fr]"
    >
      <div className="flex justify-end px-2">
        <AppButton
          variant="text"
          lang={otherLanguage}
          aria-label={t('login.langSwitchAria')}
          onClick={() => setLanguage(otherLanguage)}
        >
          {t('login.langSwitch')}
        </AppButton>
      </div>
      <div className="self-center px-6 pb-8 pt-4 text-center medium:self-end">
        <h1>
          <BrandWordmark className="mx-auto max-w-full text-[52px]" />
        </h1>
        <p className="mt-5 text-text-secondary">{t('common:brand.tagline')}</p>
        {/* Beside a keyboard the notice would push the field away. */}
        {(wasEnded || isUnconfirmed) && !open && <SignedOutNotice />}
      </div>
      <div className="mx-auto w-full max-w-[28rem] rounded-t-sheet border-t border-hairline bg-card px-6 pb-[calc(var(--qu-safe-bottom)+1rem)] pt-8 shadow-card medium:mb-8 medium:self-start medium:rounded-b-sheet medium:border medium:pb-8">
        {children}
      </div>
    </main>
  )
}
