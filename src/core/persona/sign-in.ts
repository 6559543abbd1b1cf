import { pendingLegalBody, setPendingLegal } from '../legal/consent.ts'
import { useAppLockStore } from '../lock/app-lock-store.ts'
import { allowedPersonaCodes } from '../session/account-type.ts'
import type { PersonaRequiredAnswer, SignInAnswer } from '../session/auth-client.ts'
import { onSignOut } from '../session/on-sign-out.ts'
import { authApi, session, useAuthStore } from '../session/page-session.ts'
import { preferredPersonaCode, rememberLastApc } from './last-persona.ts'
import {
  forgetOthersRegistration,
  minAgeOf,
  writePendingRegistration,
} from './pending-registration.ts'

let lastCodeRequest: { phone: string; countryHint: string | null } | null = null

onSignOut('stores', () => {
  lastCodeRequest = null
})

// Through the store, which also hears of a sign-in in another tab.
useAuthStore.subscribe(({ userId }, before) => {
  if (userId === before.userId) return
  forgetOthersRegistration(userId)
  // Also of whoever typed their code in another tab: the next person here has not accepted it.
  setPendingLegal(null)
})

export async function requestSignInCode(phone: string) {
  const answer = await authApi.requestAppOtp(phone)
  lastCodeRequest = { phone, countryHint: answer.countryHint ?? null }
  return answer
}

const needsPersona = (
  answer: SignInAnswer | PersonaRequiredAnswer,
): answer is PersonaRequiredAnswer => 'status' in answer && answer.status === 'persona_required'

/** A right code opens the account of its phone number, or the way to a new one. */
async function verifyOtpAndChoosePersona(
  phone: string,
  code: string,
): Promise<{ kind: 'persona_required' } | { kind: 'session'; session: SignInAnswer }> {
  const countryHint = lastCodeRequest?.phone === phone ? lastCodeRequest.countryHint : null
  const answer = await authApi.verifyAppOtp(
    phone,
    code,
    preferredPersonaCode() ?? undefined,
    pendingLegalBody(),
  )
  if (needsPersona(answer)) {
    writePendingRegistration({
      phone,
      registrationToken: answer.registrationToken,
      expiresAt: Date.now() + (answer.expiresInSeconds ?? 0) * 1000,
      countryHint,
      minAgeYears: minAgeOf(answer.minAccountAgeYears) ?? undefined,
      practitionerLicenseRequired: answer.practitionerLicenseRequired === true || undefined,
    })
    return { kind: 'persona_required' }
  }
  setPendingLegal(null)
  return { kind: 'session', session: await chooseSessionPersona(answer) }
}

/** Brings people back as the persona they were last, when the service has opened the other one. */
export async function chooseSessionPersona(answer: SignInAnswer): Promise<SignInAnswer> {
  const allowed = allowedPersonaCodes()
  const held = answer.personas ?? []
  const preferred = preferredPersonaCode()
  const opened = allowed.find((code) => code === answer.apc)
  const target =
    preferred && held.includes(preferred)
      ? preferred
      : (opened ?? allowed.find((code) => held.includes(code)))

  if (!target || target === answer.apc) {
    if (opened) rememberLastApc(opened)
    return answer
  }
  try {
    const { access_token, refresh_token, expires_in } = await authApi.switchContext(
      answer.access_token,
      target,
    )
    rememberLastApc(target)
    return {
      ...answer,
      access_token,
      refresh_token,
      expires_in: expires_in ?? answer.expires_in,
      apc: target,
    }
  } catch {
    // Signed in as the other persona is better than not signed in.
    return answer
  }
}

/** Signs in with a code, or says that the number needs an account first. */
export async function verifyOtp(phone: string, code: string) {
  const { setLoading } = useAuthStore.getState()
  setLoading(true)
  try {
    const outcome = await verifyOtpAndChoosePersona(phone, code)
    if (outcome.kind === 'persona_required') {
      return { registered: false, personaRequired: true } as const
    }
    applySignIn(outcome.session)
    return { ...outcome.session, personaRequired: false } as const
  } finally {
    setLoading(false)
  }
}

export function applySignIn({ access_token, refresh_token, expires_in }: SignInAnswer): void {
  // Whoever has proved their number is not asked for a PIN that was forgotten, or is another's.
  useAppLockStore.getState().disable()
  session.applyLoginSession({
    accessToken: access_token,
    refreshToken: refresh_token,
    expiresIn: expires_in,
  })
}
