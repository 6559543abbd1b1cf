import { Fingerprint } from 'lucide-react'
import { useEffect, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { PinDots } from '#account/lock/PinDots.tsx'
import { PinKeypad } from '#account/lock/PinKeypad.tsx'
import { textsIn } from '#core/language/language.ts'
import { useAppLockStore } from '#core/lock/app-lock-store.ts'
import { PIN_LENGTH } from '#core/lock/pin.ts'
import { BrandWordmark } from '#ui/brand/BrandWordmark.tsx'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { useFocusTrap } from '#ui/overlays/focus-trap.ts'
import { usePinEntry } from './use-pin-entry.ts'

/** Only the PIN or the device's own check opens it: neither Escape nor a step back does. */
export function AppLockScreen() {
  const { t } = useTranslation('settings')
  const screen = useFocusTrap()
  const entry = usePinEntry()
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
        <h1
          tabIndex={-1}
          data-initial-focus=""
          className="text-lead font-bold text-heading outline-none"
        >
          {t('p8b.lockTitle')}
        </h1>
        <PinDots length={PIN_LENGTH} filled={entry.filled} label={t('p8b.lockPinAria')} />
        <p role="alert" className="min-h-[1.5em] text-small text-error-text">
          {entry.isWrong && t('p8b.lockWrong')}
        </p>
        <PinKeypad
          onDigit={entry.addDigit}
          onDelete={entry.deleteDigit}
          disabled={entry.isChecking}
        />
        <PasskeyButton />
      </div>
    </div>
  )
}

/** Asks by itself once, when the lock appears. */
function PasskeyButton() {
  const { t } = useTranslation('settings')
  const hasPasskey = useAppLockStore(({ config }) => Boolean(config?.biometricCredId))
  const unlock = useAppLockStore((store) => store.unlockWithBiometric)
  const hasAsked = useRef(false)
  useEffect(() => {
    if (!hasPasskey || hasAsked.current) return
    hasAsked.current = true
    void unlock()
  }, [hasPasskey, unlock])

  if (!hasPasskey) return null
  return (
    <AppButton variant="text" onClick={() => void unlock()}>
      <Fingerprint aria-hidden="true" size={20} />
      {t('p8b.lockBio')}
    </AppButton>
  )
}
