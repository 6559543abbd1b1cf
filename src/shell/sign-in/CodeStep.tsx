/*
 * Draws the step in which the code is typed, from the state in the flow's store. Typing, asking
 * for a further code and going back to the number are handed to the flow, and the changed store
 * draws the step anew. The fault is worked out once per render and decides the message, the action
 * beside it and the look of the boxes.
 */
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useStore } from 'zustand'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { CodeBoxes } from '#ui/controls/CodeBoxes.tsx'
import { maskPhone } from '../phone/phone-number.ts'
import { CodeMessage } from './CodeMessage.tsx'
import { Countdown } from './Countdown.tsx'
import { DevCode } from './DevCode.tsx'
import { type SignInFlow, shownCodeFault } from './sign-in-flow.ts'

export function CodeStep({ flow }: { flow: SignInFlow }) {
  const { t } = useTranslation('auth')
  const state = useStore(flow.store)
  const { sentTo, code, isSending, isVerifying, isWaiting, devCode } = state
  // Goes into focusKey and nowhere else. A press on the network action thus changes the key
  // although waitUntil stays the same: its end goes from 0 to 1.
  const [returns, setReturns] = useState(0)
  const fault = shownCodeFault(state)
  // A block closes the boxes, while after a wrong or expired code they stay open for the next try.
  const isBlocked = fault === 'blocked'

  // Two faults have a way out. For the others this is false, and CodeMessage then draws nothing
  // beside the text. Asking anew after 'expired' is held back by isWaiting, as is the resend
  // button below, which gives way to the countdown.
  const faultAction =
    fault === 'expired'
      ? {
          text: t('login2.errExpiredAction'),
          disabled: isSending || isWaiting,
          run: () => void flow.requestCode(),
        }
      : fault === 'network' && {
          text: t('login2.errNetAction'),
          disabled: isVerifying,
          // Sends nothing; the new count just changes focusKey.
          run: () => setReturns(returns + 1),
        }

  // The bdi keeps the masked number left to right within a Persian sentence. The message has a box
  // of at least 3rem, so that a short text can come and go without moving the buttons below.
  return (
    <section aria-labelledby="login-code-heading">
      <h2 id="login-code-heading" className="qu-display">
        {t('login2.otpHeading')}
      </h2>
      <p className="mb-5 mt-2 text-text-secondary">
        {t('login2.otpSubA')}
        <bdi dir="ltr" className="whitespace-nowrap font-bold text-text">
          {sentTo && maskPhone(sentTo.dial, sentTo.national)}
        </bdi>
        {t('login2.otpSubB')}
      </p>
      <CodeBoxes
        label={t('login.otpAria')}
        code={code}
        onType={flow.typeCode}
        disabled={isVerifying || isBlocked}
        dimmed={isBlocked}
        invalid={fault === 'wrong' || fault === 'expired'}
        focusKey={`${state.waitUntil} ${returns}`}
      />
      {devCode && <DevCode code={devCode} />}
      <div className="mt-4 min-h-[3rem]">
        <CodeMessage
          fault={fault}
          isVerifying={isVerifying}
          resent={state.resent}
          action={
            faultAction && (
              <button
                type="button"
                disabled={faultAction.disabled}
                onClick={faultAction.run}
                className="qu-hit font-semibold underline disabled:no-underline disabled:opacity-45"
              >
                {faultAction.text}
              </button>
            )
          }
        />
      </div>
      <div className="-mx-3 mt-2 flex flex-wrap items-center justify-between gap-x-2 text-small">
        <AppButton variant="text" onClick={flow.changeNumber} className="px-3">
          {t('login.changeNumber')}
        </AppButton>
        {isWaiting ? (
          <p className="px-3 text-text-muted">
            {t('login.resendIn')} <Countdown until={state.waitUntil} />
          </p>
        ) : (
          <AppButton
            variant="text"
            busy={isSending}
            onClick={() => void flow.requestCode()}
            className="px-3"
          >
            {t('login.resend')}
          </AppButton>
        )}
      </div>
    </section>
  )
}
