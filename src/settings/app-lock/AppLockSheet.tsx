import { useEffect, useId, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { PinDots } from '#account/lock/PinDots.tsx'
import { PinKeypad } from '#account/lock/PinKeypad.tsx'
import { addTexts } from '#core/language/language.ts'
import { type AppLockConfig, useAppLockStore } from '#core/lock/app-lock-store.ts'
import { isPlatformAuthenticatorAvailable } from '#core/lock/passkey.ts'
import en from '#i18n/settings/lock-sheet.en.ts'
import fa from '#i18n/settings/lock-sheet.fa.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { ChoiceList } from '#ui/lists/ChoiceList.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { useArrivalFocus } from '#ui/screen/use-arrival-focus.ts'
import { Eyebrow } from '#ui/text/StyledText.tsx'
import { toast } from '#ui/toast.ts'
import { SettingsSheet, type SheetProps } from '../page/SettingsSheet.tsx'
import { SwitchRow } from '../page/SwitchRow.tsx'
import { type PinEntry, type PinSteps, usePinSteps } from './use-pin-steps.ts'

addTexts('settings', { en, fa })

const PROMPTS = { current: 'p8b.alPinCurrent', pin1: 'p8b.alPin1', pin2: 'p8b.alPin2' } as const

const TIMEOUTS = [
  ['immediate', 'p8b.alImmediately'],
  ['1min', 'p8b.al1min'],
  ['5min', 'p8b.al5min'],
] as const

/** Turns the lock of this device on and off, and changes how it opens and closes. */
export function AppLockSheet(sheet: SheetProps) {
  const { t } = useTranslation('settings')
  const config = useAppLockStore((lock) => lock.config)
  const steps = usePinSteps(sheet.open)
  const canUsePasskey = useCanUsePasskey()
  const { entry, start } = steps
  return (
    <SettingsSheet
      {...sheet}
      title={t('p8b.rowAppLock')}
      note={t('p8b.alWhy')}
      hideNote={entry !== null}
    >
      {entry ? (
        <PinView key={entry.step.name} entry={entry} steps={steps} />
      ) : (
        <>
          <ListGroup>
            <SwitchRow
              label={t('p8b.rowAppLock')}
              caption={t('p8b.alMasterSub')}
              checked={config !== null}
              onChange={(on) => start(on ? { name: 'pin1' } : { name: 'current', followUp: 'off' })}
            />
            {config && canUsePasskey && <PasskeyRow config={config} />}
          </ListGroup>
          {config && <TimeoutChoice config={config} />}
          {config && (
            <ListGroup>
              <ListRow
                title={t('p8b.alChangePin')}
                onClick={() => start({ name: 'current', followUp: 'change' })}
              />
            </ListGroup>
          )}
        </>
      )}
    </SettingsSheet>
  )
}

function useCanUsePasskey(): boolean {
  const [isAvailable, setAvailable] = useState(false)
  useEffect(() => {
    void isPlatformAuthenticatorAvailable().then(setAvailable)
  }, [])
  return isAvailable
}

/** A device may refuse to store a change; the control then stays as it stood. */
function useStoring() {
  const { t } = useTranslation()
  return (change: () => void) => {
    try {
      change()
    } catch {
      toast.error(t('errorPage.title'))
    }
  }
}

function PasskeyRow({ config }: { config: AppLockConfig }) {
  const { t } = useTranslation('settings')
  const storing = useStoring()
  const [isAsking, setAsking] = useState(false)

  async function change(on: boolean) {
    const lock = useAppLockStore.getState()
    if (!on) return storing(lock.disableBiometric)
    setAsking(true)
    await lock.enableBiometric()
    setAsking(false)
  }

  return (
    <SwitchRow
      label={t('p8b.alBiometric')}
      caption={t('p8b.alBiometricSub')}
      checked={config.biometricCredId !== null}
      busy={isAsking}
      onChange={(on) => void change(on)}
    />
  )
}

function TimeoutChoice({ config }: { config: AppLockConfig }) {
  const { t } = useTranslation('settings')
  const storing = useStoring()
  const labelId = useId()
  return (
    <div className="pt-2">
      <Eyebrow as="h3" id={labelId} className="mx-2 mb-2">
        {t('p8b.alAutoLabel')}
      </Eyebrow>
      <ChoiceList
        labelledBy={labelId}
        choices={TIMEOUTS.map(([value, text]) => ({ value, title: t(text) }))}
        chosen={config.timeout}
        onChoose={(value) => storing(() => useAppLockStore.getState().setTimeoutOption(value))}
      />
    </div>
  )
}

function PinView({ entry, steps }: { entry: PinEntry; steps: PinSteps }) {
  const { t } = useTranslation('settings')
  const prompt = useArrivalFocus()
  return (
    <div className="flex flex-col items-center gap-4 text-center">
      <h3 ref={prompt} tabIndex={-1} className="font-semibold text-heading outline-none">
        {t(PROMPTS[entry.step.name])}
      </h3>
      <PinDots filled={entry.digits.length} label={t('p8b.lockPinAria')} />
      <p role="alert" className="min-h-[1.5em] text-small text-error-text">
        {entry.problem && t(entry.problem)}
      </p>
      <PinKeypad onDigit={steps.addDigit} onDelete={steps.deleteDigit} />
      <AppButton variant="text" onClick={steps.cancel}>
        {t('p8b.alCancel')}
      </AppButton>
    </div>
  )
}
