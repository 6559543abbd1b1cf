import { Fingerprint } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { PinDots } from '#account/lock/PinDots.tsx'
import { PinKeypad } from '#account/lock/PinKeypad.tsx'
import { useSignOut } from '#account/sign-out/use-sign-out.ts'
import { textsIn } from '#core/language/language.ts'
import { useAppLockStore } from '#core/lock/app-lock-store.ts'
import { BrandWordmark } from '#ui/brand/BrandWordmark.tsx'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { useFocusTrap } from '#ui/overlays/focus-trap.ts'
import { useArrivalFocus } from '#ui/screen/use-arrival-focus.ts'
import { usePinEntry } from './use-pin-entry.ts'

/** Only the PIN or the device's own check opens the lock. Whoever has neither can still sign out. */
export function AppLockScreen() {
  const { t } = useTranslation('settings')
  const [isLeaving, setLeaving] = useState(false)
  const screen = useFocusTrap({ aboveAll: true })
  usePasskeyAtOnce()
  return (
    <div
      ref={screen}
      role="dialog"
      aria-modal="true"
      aria-label={t('p8b.lockScreenLabel')}
      className="flex h-full flex-col items-center overflow-y-auto px-gutter pb-[calc(var(--qu-safe-bottom)+1.5rem)] pt-[calc(var(--qu-safe-top)+1.5rem)]"
    >
      <div className="my-auto flex w-full flex-col items-center gap-6 text-center">
        <div className="flex flex-col items-center gap-1">
          <BrandWordmark className="text-hero" />
          <span lang="fa" dir="rtl" className="text-lead font-bold text-text-secondary">
            {textsIn('fa', 'common')('brand.name')}
          </span>
        </div>
        {isLeaving ? (
          <SignOutQuestion onStay={() => setLeaving(false)} />
        ) : (
          <PinQuestion onSignOut={() => setLeaving(true)} />
        )}
      </div>
    </div>
  )
}

function Question({ children }: { children: string }) {
  const heading = useArrivalFocus()
  return (
    <h1
      ref={heading}
      tabIndex={-1}
      data-initial-focus=""
      className="text-lead font-bold text-heading outline-none"
    >
      {children}
    </h1>
  )
}

function PinQuestion({ onSignOut }: { onSignOut: () => void }) {
  const { t } = useTranslation('settings')
  const entry = usePinEntry()
  const hasPasskey = useHasPasskey()
  return (
    <>
      <Question>{t('p8b.lockTitle')}</Question>
      <PinDots filled={entry.filled} label={t('p8b.lockPinAria')} />
      <p role="alert" className="min-h-[1.5em] text-small text-error-text">
        {entry.isWrong && t('p8b.lockWrong')}
      </p>
      <PinKeypad
        onDigit={entry.addDigit}
        onDelete={entry.deleteDigit}
        disabled={entry.isChecking}
      />
      <div className="flex flex-col items-center">
        {hasPasskey && (
          <AppButton variant="text" onClick={askForPasskey}>
            <Fingerprint aria-hidden="true" size={20} />
            {t('p8b.lockBio')}
          </AppButton>
        )}
        <AppButton variant="text" onClick={onSignOut}>
          {t('v1.rowSignout')}
        </AppButton>
      </div>
    </>
  )
}

/** Drawn in place of the keypad: a sheet would open under the lock. */
function SignOutQuestion({ onStay }: { onStay: () => void }) {
  const { t } = useTranslation('settings')
  const { points, isBusy, signOut } = useSignOut()
  return (
    <>
      <Question>{t('v1.soTitle')}</Question>
      <div className="flex w-full max-w-[22rem] flex-col gap-2">
        <ul className="mb-4 list-disc space-y-2 ps-5 text-start text-text-secondary marker:text-sage">
          {points.map((point) => (
            <li key={point}>{point}</li>
          ))}
        </ul>
        <AppButton variant="danger" size="lg" block busy={isBusy} onClick={() => void signOut()}>
          {t('v1.soConfirm')}
        </AppButton>
        <AppButton size="lg" block disabled={isBusy} onClick={onStay}>
          {t('v1.soCancel')}
        </AppButton>
      </div>
    </>
  )
}

const useHasPasskey = () => useAppLockStore(({ config }) => Boolean(config?.biometricCredId))
const askForPasskey = () => void useAppLockStore.getState().unlockWithBiometric()

/** Asks by itself once, when the lock appears. */
function usePasskeyAtOnce(): void {
  const hasPasskey = useHasPasskey()
  const hasAsked = useRef(false)
  useEffect(() => {
    if (!hasPasskey || hasAsked.current) return
    hasAsked.current = true
    askForPasskey()
  }, [hasPasskey])
}
