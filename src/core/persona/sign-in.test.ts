import { beforeEach, expect, test, vi } from 'vitest'
import { createLab } from '../../../services/lab.ts'

const storage = () => {
  const values = new Map<string, string>()
  return {
    getItem: (key: string) => values.get(key) ?? null,
    setItem: (key: string, value: string) => void values.set(key, value),
    removeItem: (key: string) => void values.delete(key),
  }
}

const lab = createLab()
vi.stubGlobal('__QUOREL__', lab.config)
vi.stubGlobal('fetch', lab.fetch)

const { featureFlags } = await import('../config/feature-flags.ts')
const { getPendingLegal, setPendingLegal } = await import('../legal/consent.ts')
const { useAppLockStore } = await import('../lock/app-lock-store.ts')
const { tokenApc } = await import('../session/claims.ts')
const { session, useAuthStore } = await import('../session/page-session.ts')
const { readLastApc, rememberLastApc } = await import('./last-persona.ts')
const { readPendingRegistration, setPendingRegistrationProfile } = await import(
  './pending-registration.ts'
)
const { getPersonaService } = await import('./persona-service.ts')
const { chooseSessionPersona, requestSignInCode, verifyOtp } = await import('./sign-in.ts')

const BOTH = '+989121110006'
const PRACTITIONER = '+989121110007'

beforeEach(async () => {
  vi.restoreAllMocks()
  vi.stubGlobal('localStorage', storage())
  vi.stubGlobal('sessionStorage', storage())
  await session.logout()
  lab.configure({ legal: null })
})

async function enterCode(phone: string) {
  const { devCode = '' } = await requestSignInCode(phone)
  return verifyOtp(phone, devCode)
}

test('signs in as the persona that this device knew last', async () => {
  rememberLastApc('practitioner')
  const answer = await enterCode(BOTH)
  expect(answer).toMatchObject({ personaRequired: false, apc: 'practitioner' })
  expect(useAuthStore.getState()).toMatchObject({ isAuthenticated: true, isLoading: false })
  expect(tokenApc(session.currentAccessToken())).toBe('practitioner')
})

test.each([
  // the last persona here; what the service opened; the outcome; the last persona afterwards
  ['practitioner', BOTH, 'family', 'practitioner', 'practitioner'],
  ['family', PRACTITIONER, 'practitioner', 'practitioner', 'practitioner'],
  [null, BOTH, 'family', 'family', 'family'],
] as const)('last %s, %s opened as %s: %s', async (last, phone, opened, outcome, lastAfter) => {
  if (last) rememberLastApc(last)
  const personas = phone === BOTH ? ['practitioner', 'family'] : ['practitioner']
  const chosen = await chooseSessionPersona({ ...lab.driver.signIn(phone, opened), personas })
  expect(chosen.apc).toBe(outcome)
  expect(tokenApc(chosen.access_token)).toBe(outcome)
  expect(readLastApc()).toBe(lastAfter)
})

test('a switch that fails at sign-in leaves the persona that the service opened', async () => {
  rememberLastApc('practitioner')
  lab.driver.fault({ path: '/auth/context/switch', answer: { status: 502, body: 'Bad gateway' } })
  const answer = { ...lab.driver.signIn(BOTH, 'family'), personas: ['family', 'practitioner'] }
  expect(await chooseSessionPersona(answer)).toEqual(answer)
  expect(readLastApc()).toBe('practitioner')
})

test('where no practitioners are admitted, one is refused, and nothing is kept', async () => {
  vi.spyOn(featureFlags, 'skills').mockReturnValue(false)
  rememberLastApc('practitioner')
  await expect(enterCode(PRACTITIONER)).rejects.toMatchObject({
    name: 'WrongAccountTypeError',
    apc: 'practitioner',
  })
  expect(useAuthStore.getState()).toMatchObject({ isAuthenticated: false, isLoading: false })
  expect(session.storedToken()).toBeNull()
})

test('a new number is registered once it has accepted the terms and is old enough', async () => {
  const phone = '+989121119001'
  const versions = { termsVersion: 'v3', privacyVersion: 'v2' }
  lab.configure({ legal: versions })
  const { register } = getPersonaService()
  const asGuardian = { persona: 'guardian', language: 'fa' } as const
  await expect(register(asGuardian)).rejects.toThrow('The registration has expired; sign in again')

  expect(await enterCode(phone)).toEqual({ registered: false, personaRequired: true })
  expect(readPendingRegistration()).toMatchObject({ phone, countryHint: 'IR', minAgeYears: 18 })
  const profile = { firstName: 'نسرین', lastName: 'آزادی', country: 'IR' }
  setPendingRegistrationProfile({ ...profile, dateOfBirth: '2020-01-01' })
  await expect(register(asGuardian)).rejects.toMatchObject({ name: 'TermsNotAcceptedError' })

  setPendingLegal(versions)
  await expect(register(asGuardian)).rejects.toMatchObject({ minAgeYears: 18 })

  setPendingRegistrationProfile({ ...profile, dateOfBirth: '1990-01-01' })
  await register(asGuardian)
  expect(useAuthStore.getState().isAuthenticated).toBe(true)
  expect([readLastApc(), readPendingRegistration(), getPendingLegal()]).toEqual([
    'family',
    null,
    null,
  ])
})

test('what one person has accepted here is not sent for the next', async () => {
  const versions = { termsVersion: 'v3', privacyVersion: 'v2' }
  lab.configure({ legal: versions })
  setPendingLegal(versions)
  // As when the code was typed in another tab.
  const { access_token, refresh_token } = lab.driver.signIn(BOTH)
  session.applyLoginSession({ accessToken: access_token, refreshToken: refresh_token })
  await session.logout()
  await enterCode(PRACTITIONER)
  expect(lab.driver.person(PRACTITIONER)).not.toMatchObject(versions)
})

test('a registration that the service no longer knows has expired', async () => {
  await enterCode('+989121119002')
  lab.driver.fault({
    path: '/auth/app/register',
    answer: { status: 401, body: { statusCode: 401, message: 'Unknown registration' } },
  })
  const registered = getPersonaService().register({ persona: 'guardian', language: 'fa' })
  await expect(registered).rejects.toMatchObject({ name: 'RegistrationExpiredError' })
  expect(readPendingRegistration()).toBeNull()
})

test('a persona is added with its licence, and refused for a reason that a screen can tell', async () => {
  await enterCode('+989121110001')
  const { completeRegistration, switchTo } = getPersonaService()
  await expect(switchTo('practitioner')).rejects.toThrow(
    'Auth cannot add the practitioner persona here',
  )
  const practice = { persona: 'practitioner', held: false, profession: 'speech_therapist' } as const
  await expect(completeRegistration({ ...practice, licenseNumber: 'x' })).rejects.toMatchObject({
    code: 'PRACTITIONER_LICENSE_INVALID',
  })
  await expect(
    completeRegistration({ ...practice, birthDate: '2020-01-01' }),
  ).rejects.toMatchObject({
    name: 'AgeBelowMinimumError',
  })
  await completeRegistration({ ...practice, licenseNumber: '20418' })
  await switchTo('practitioner')
  expect(tokenApc(session.currentAccessToken())).toBe('practitioner')
  expect(readLastApc()).toBe('practitioner')
})

test('every call was one that the services know', () => {
  expect(lab.complaints).toEqual([])
})

test('a sign-in by code leaves neither a registration nor a lock of somebody else', async () => {
  await enterCode('+989121119009')
  sessionStorage.setItem('quorel_registration_draft', '{"owner":"+989121119009"}')
  sessionStorage.setItem('quorel_login_number', '{"phoneText":"9121119009"}')
  await useAppLockStore.getState().setPin('1111')

  await enterCode(BOTH)
  expect(readPendingRegistration()).toBeNull()
  expect(sessionStorage.getItem('quorel_registration_draft')).toBeNull()
  expect(sessionStorage.getItem('quorel_login_number')).toBeNull()
  expect(useAppLockStore.getState()).toMatchObject({ locked: false, config: null })
})

test('a switch of persona gets past a refused access token', async () => {
  rememberLastApc('family')
  await enterCode(BOTH)
  const body = { statusCode: 401, message: 'Unauthorized' }
  lab.driver.fault({ path: '/context/switch', answer: { status: 401, body } })
  await getPersonaService().switchTo('practitioner')
  expect(tokenApc(session.currentAccessToken())).toBe('practitioner')
})
