import { createStore } from 'zustand/vanilla'
import type { Clock } from '#core/page/clock.ts'
import { CODE_LENGTH, codeIn } from '#lib/digits.ts'
import type { Country } from '../phone/countries.ts'
import { type PhoneCheck, type PhoneFault, readPhoneNumber } from '../phone/phone-number.ts'
import type { TypedNumber } from './kept-number.ts'
import {
  type CodeState,
  requestFault,
  type SignInFault,
  throttleOf,
  verifyFault,
} from './sign-in-failures.ts'

/** The wait before another code, when the service names none. */
const RESEND_COOLDOWN_SECONDS = 60

export interface SignInState extends TypedNumber {
  step: 'phone' | 'code'
  phoneFault: SignInFault<PhoneFault | 'network'> | null
  isSending: boolean
  /** The number that the code went to, whatever stands in the field by now. */
  sentTo: { dial: string; national: string } | null
  code: string
  codeFault: SignInFault<CodeState> | null
  isVerifying: boolean
  /** The last code was a further one for the same number. */
  resent: boolean
  /** When the countdown ends, in milliseconds since 1970. */
  waitUntil: number
  isWaiting: boolean
  devCode: string | null
}

interface VerifyResult {
  personaRequired: boolean
  registered?: boolean
}

export interface SignInServices {
  clock: Clock
  requestOtp(phone: string): Promise<{ resendCooldownSeconds?: unknown; devCode?: string }>
  verifyOtp(phone: string, code: string): Promise<VerifyResult>
  validatePhone(national: string, countryCode: string): Promise<PhoneCheck>
  showDevOtp: boolean
  /** The code was right. By now another screen may have taken the place of this one. */
  onVerified(result: VerifyResult): void
}

/** Leads from a phone number to a session: the two steps, their limits and all that can go wrong. */
export function createSignInFlow(start: TypedNumber, services: SignInServices) {
  const { clock, showDevOtp } = services
  const store = createStore<SignInState>()(() => ({
    step: 'phone',
    ...start,
    phoneFault: null,
    isSending: false,
    sentTo: null,
    code: '',
    codeFault: null,
    isVerifying: false,
    resent: false,
    waitUntil: 0,
    isWaiting: false,
    devCode: null,
  }))
  const { getState: state, setState: set } = store

  let countdown: unknown
  /** Goes up when somebody returns to the number: what still runs must not pull them back. */
  let visit = 0

  function waitFor(seconds: number): void {
    clock.clearTimeout(countdown)
    set({ isWaiting: true, waitUntil: clock.now() + seconds * 1000 })
    countdown = clock.setTimeout(() => set({ isWaiting: false }), seconds * 1000)
  }

  /** A refusal for haste always leaves a countdown, or "send again" would invite the next one. */
  function waitAfterThrottle(): void {
    if (!state().isWaiting) waitFor(RESEND_COOLDOWN_SECONDS)
  }

  function cooldownOf(seconds: unknown): number {
    const whole = typeof seconds === 'number' ? Math.floor(seconds) : 0
    return whole > 0 ? whole : RESEND_COOLDOWN_SECONDS
  }

  async function numberToAsk() {
    const { step, sentTo, phoneText } = state()
    if (step === 'code' && sentTo) return sentTo
    return readPhoneNumber(phoneText, state().country, services.validatePhone)
  }

  async function requestCode(): Promise<void> {
    if (state().isSending) return
    const begun = visit
    const isResend = state().step === 'code'
    set({ isSending: true, phoneFault: null, codeFault: null, resent: false })
    const number = await numberToAsk()
    if ('fault' in number) {
      set({ isSending: false, phoneFault: number.fault })
      return
    }
    const openCodeStep = (changes: Partial<SignInState>) =>
      begun === visit && set({ step: 'code', sentTo: number, ...changes })
    try {
      const answer = await services.requestOtp(number.dial + number.national)
      waitFor(cooldownOf(answer.resendCooldownSeconds))
      const devCode = (showDevOtp && answer.devCode) || null
      openCodeStep({ code: '', codeFault: null, resent: isResend, devCode })
    } catch (error) {
      const throttled = throttleOf(error)
      if (throttled) {
        waitAfterThrottle()
        openCodeStep({ codeFault: throttled })
      } else if (begun === visit) {
        set({ [isResend ? 'codeFault' : 'phoneFault']: requestFault(error) })
      }
    } finally {
      set({ isSending: false })
    }
  }

  async function verify(code: string): Promise<void> {
    const { sentTo } = state()
    if (!sentTo) return
    const begun = visit
    set({ isVerifying: true, codeFault: null, resent: false })
    try {
      services.onVerified(await services.verifyOtp(sentTo.dial + sentTo.national, code))
    } catch (error) {
      if (throttleOf(error)) waitAfterThrottle()
      if (begun === visit) set({ code: '', codeFault: verifyFault(error) })
    } finally {
      set({ isVerifying: false })
    }
  }

  return {
    store,
    requestCode,

    chooseCountry(chosen: Country): void {
      set({ country: chosen, phoneFault: null })
    },

    typePhone(phoneText: string): void {
      set({ phoneText, phoneFault: null })
    },

    /** There is no button: the sixth digit sends the code. */
    typeCode(typed: string): void {
      if (state().isVerifying) return
      const code = codeIn(typed)
      set({ code })
      if (code.length === CODE_LENGTH) void verify(code)
    },

    changeNumber(): void {
      visit++
      set({ step: 'phone', codeFault: null, resent: false, code: '', devCode: null })
    },
  }
}

export type SignInFlow = ReturnType<typeof createSignInFlow>

/** The fault that is shown below the code: a limit ends with its countdown. */
export function shownCodeFault({
  codeFault,
  isWaiting,
}: Pick<SignInState, 'codeFault' | 'isWaiting'>) {
  const isLimit = codeFault === 'blocked' || codeFault === 'cooldown' || codeFault === 'window'
  return isLimit && !isWaiting ? null : codeFault
}
