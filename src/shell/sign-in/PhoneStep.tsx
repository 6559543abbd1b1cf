/*
 * Draws the form in which the number is typed. It reads number, fault and sending state from the
 * flow's store, and hands typing, the choice of a country and the submit back to the flow. Number
 * and country are also kept in the tab's storage, from which LoginScreen fills a new flow. A
 * pending registration gets a second button that leads on to it.
 */
import { type ReactNode, useEffect, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { useStore } from 'zustand'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { FieldHint } from '#ui/controls/FieldHint.tsx'
import { FieldLabel } from '#ui/controls/FieldLabel.tsx'
import { reshapeInput } from '#ui/controls/reshape-input.ts'
import { formatPhoneMasked, shapePhoneInput } from '../phone/phone-number.ts'
import { DialCode } from './DialCode.tsx'
import { keepNumber } from './kept-number.ts'
import type { SignInFlow } from './sign-in-flow.ts'

interface PhoneStepProps {
  flow: SignInFlow
  /** Until the terms are known and accepted, nothing can be typed. */
  disabled: boolean
  /** The number of a registration that was begun in this tab. */
  pendingPhone: string | undefined
  /**
   * Stands below the buttons; LoginScreen puts the legal line here while legal.status is 'off'.
   */
  children?: ReactNode
}

export function PhoneStep({ flow, disabled, pendingPhone, children }: PhoneStepProps) {
  const { t } = useTranslation('auth')
  const navigate = useNavigate()
  const field = useRef<HTMLInputElement>(null)
  // The field is not locked by isSending, so its text can move on from the number a request went
  // out with.
  const { country, phoneText, phoneFault, isSending } = useStore(flow.store)

  // A disabled input cannot take the focus, so this runs again when disabled turns false and not
  // just when the step appears.
  useEffect(() => {
    if (!disabled) field.current?.focus()
  }, [disabled])

  // An emptied field removes the whole record, and with it the chosen country: the next load then
  // starts with DEFAULT_COUNTRY.
  useEffect(() => keepNumber({ country, phoneText }), [country, phoneText])

  const isInvalid = phoneFault !== null
  // A fault word other than 'network' is itself the end of its key under login2, so a new word
  // needs a text of that name. The pending number goes into a translated string, which can hold no
  // bdi element; the characters U+2066 and U+2069 keep it left to right instead.
  return (
    <form
      noValidate
      className="flex flex-col"
      onSubmit={(event) => {
        // Otherwise the browser would submit the form itself and load the page anew, and the
        // flow's state would be lost.
        event.preventDefault()
        void flow.requestCode()
      }}
    >
      <FieldLabel htmlFor="login-phone">{t('login.phoneLabel')}</FieldLabel>
      <div
        dir="ltr"
        className={`my-2 flex flex-wrap overflow-hidden rounded-field border-[1.5px] bg-card transition-colors duration-fast focus-within:border-teal-bright ${isInvalid ? 'border-error' : 'border-input-border'}`}
      >
        <DialCode country={country} disabled={disabled} onChoose={flow.chooseCountry} />
        <input
          ref={field}
          id="login-phone"
          type="tel"
          inputMode="tel"
          autoComplete="tel-national"
          placeholder={t('login.phonePlaceholder')}
          value={phoneText}
          onChange={(event) => flow.typePhone(reshapeInput(event.target, shapePhoneInput))}
          disabled={disabled}
          aria-invalid={isInvalid || undefined}
          aria-describedby="login-phone-note"
          // With large letters on a small phone it takes a line of its own, or the first digits would be out of sight.
          className="min-h-[3.25rem] w-full min-w-0 flex-[999_1_9.5em] bg-transparent px-3.5 text-lead font-medium tracking-[0.02em] placeholder:text-text-faint placeholder:opacity-100 focus:outline-none"
        />
      </div>
      <div id="login-phone-note" className="flex flex-col gap-1">
        <FieldHint>{t('login.smsNote')}</FieldHint>
        {phoneFault && (
          <FieldHint error>
            {typeof phoneFault === 'object'
              ? phoneFault.message
              : t(`login2.${phoneFault === 'network' ? 'errNet' : phoneFault}`)}
          </FieldHint>
        )}
      </div>
      <AppButton
        type="submit"
        variant="primary"
        size="lg"
        block
        busy={isSending}
        disabled={disabled}
        className="mt-5"
      >
        {t(isSending ? 'login.sending' : 'login.sendCode')}
      </AppButton>
      {pendingPhone && (
        <AppButton
          variant="text"
          block
          disabled={disabled}
          data-testid="login-continue-registration"
          onClick={() => void navigate('/register')}
          className="mt-2 whitespace-normal"
        >
          {t('login.continueRegistration', {
            phone: `\u2066${formatPhoneMasked(pendingPhone)}\u2069`,
          })}
        </AppButton>
      )}
      {children}
    </form>
  )
}
