/*
 * Drives the sign-in flow without a page, against a lab service and a clock moved by hand.
 * beforeEach builds both anew, with a flow on top. The tests then type through ask and enter, and
 * read the outcome from the store, from shown or from signedIn, which collects the numbers whose
 * code was accepted.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { createAuthClient } from '#core/session/auth-client.ts'
import { WrongAccountTypeError } from '#core/session/auth-errors.ts'
import { createLab, type Lab } from '../../../services/lab.ts'
import { createFakeClock, type FakeClock } from '../../../services/testing/fake-clock.ts'
import { findCountry } from '../phone/countries.ts'
import { createSignInFlow, type SignInFlow, shownCodeFault } from './sign-in-flow.ts'

let clock: FakeClock
let lab: Lab
let flow: SignInFlow
let signedIn: string[]
/**
 * Makes verifyOtp fail after the lab has accepted the code; a wrong code still fails with the
 * lab's own error.
 */
let refuseWith: Error | null

beforeEach(() => {
  // Lab, client and flow share this clock, so a code ages and the countdown runs by the same
  // advance.
  clock = createFakeClock()
  lab = createLab({ clock })
  signedIn = []
  refuseWith = null
  const { authApi } = createAuthClient(lab.config.authBaseUrl, lab.fetch, clock)
  const iran = findCountry('IR')
  if (!iran) throw new Error('Iran is missing')
  flow = createSignInFlow(
    { country: iran, phoneText: '' },
    {
      clock,
      requestOtp: authApi.requestAppOtp,
      async verifyOtp(phone, code) {
        await authApi.verifyAppOtp(phone, code, undefined)
        if (refuseWith) throw refuseWith
        signedIn.push(phone)
        return { personaRequired: false }
      },
      validatePhone: async () => 'unknown',
      showDevOtp: true,
      onVerified: () => {},
    },
  )
})

afterEach(() => {
  expect(lab.complaints).toEqual([])
  lab.close()
})

const state = () => flow.store.getState()
/**
 * Drops whatever is unset: a code step with no fault and nothing resent, but a running countdown,
 * gives ['code', 'waiting'].
 */
const shown = () => {
  const { step, resent, isWaiting } = state()
  return [step, shownCodeFault(state()), resent && 'resent', isWaiting && 'waiting'].filter(Boolean)
}

async function ask(phone = '912 111 0001') {
  flow.typePhone(phone)
  await flow.requestCode()
}

/**
 * The sixth digit starts the check by itself, and there is no promise to await here, so the clock
 * is settled instead.
 */
async function enter(code: string) {
  flow.typeCode(code)
  await clock.settle()
}

/**
 * The code sent may happen to be 111111, hence the second candidate.
 */
const wrongCode = () => (state().devCode === '111111' ? '222222' : '111111')

// With the code 123456 the first paste is 123-45699, of which the surplus 99 must go. The second
// has a lone 6 before the code, so taking the first six digits of the text would give 612345.
test.each([
  (code: string) => `${code.slice(0, 3)}-${code.slice(3)}99`,
  (code: string) => `کد ۶ رقمی شما: ${code}. تا ۵ دقیقه معتبر است.`,
])('six digits sign in by themselves, in whatever way they were pasted', async (pasted) => {
  await ask('۰۹۱۲۱۱۱۰۰۰۱')
  const code = state().devCode ?? ''
  const persian = code.replace(/\d/g, (digit) => '۰۱۲۳۴۵۶۷۸۹'.charAt(Number(digit)))
  await enter(persian.slice(0, 5))
  expect(signedIn).toEqual([])
  await enter(pasted(persian))
  expect([state().code, signedIn]).toEqual([code, ['+989121110001']])
})

test('the code belongs to the number it was sent to, not to what stands in the field', async () => {
  // Not awaited, so that the field changes while the request is under way.
  const sending = ask()
  flow.typePhone('912 111 0002')
  await sending
  await enter(state().devCode ?? '')
  expect(signedIn).toEqual(['+989121110001'])
})

test('a further code is announced, a failed one is not', async () => {
  await ask()
  expect(shown()).toEqual(['code', 'waiting'])
  await clock.advance(60_000)
  expect(shown()).toEqual(['code'])
  await flow.requestCode()
  expect(shown()).toEqual(['code', 'resent', 'waiting'])

  await clock.advance(60_000)
  // A lost request starts no new countdown, so it can be repeated at once.
  lab.driver.fault({ path: '/auth/app/otp/request', lose: 'request' })
  await flow.requestCode()
  expect(shown()).toEqual(['code', 'network'])

  flow.changeNumber()
  await ask('912 111 0002')
  expect(shown()).toEqual(['code', 'waiting'])
})

test('a number asked for too soon leads on to its code, with the countdown', async () => {
  await ask()
  flow.changeNumber()
  expect(shown()).toEqual(['phone', 'waiting'])
  // Of the 60 seconds 40 are left. After 39 more the wait still holds, and the last one ends it
  // together with the 'cooldown' message.
  await clock.advance(20_000)
  await ask()
  expect(shown()).toEqual(['code', 'cooldown', 'waiting'])
  await clock.advance(39_000)
  expect(state().isWaiting).toBe(true)
  await clock.advance(1000)
  expect(shown()).toEqual(['code'])
})

test('whoever goes back to the number meanwhile stays there', async () => {
  await ask()
  await clock.advance(60_000)
  // Left running, so that its answer arrives after the step has gone back. The answer may start
  // the countdown but not change the step.
  const resending = flow.requestCode()
  flow.changeNumber()
  await resending
  expect(shown()).toEqual(['phone', 'waiting'])

  await ask('912 111 0002')
  // The same for a check under way: its late answer must leave no fault and no code behind.
  flow.typeCode(wrongCode())
  flow.changeNumber()
  await clock.settle()
  expect([shown(), state().code, state().isVerifying]).toEqual([['phone', 'waiting'], '', false])
})

test.each<[string, () => void | Promise<void>, string]>([
  ['a wrong code', () => {}, 'wrong'],
  ['an old code', () => clock.advance(5 * 60_000), 'expired'],
  [
    'a proxy that fails',
    () => lab.driver.fault({ path: '/verify', answer: { status: 502, body: 'Bad gateway' } }),
    'network',
  ],
  ['a lost answer', () => lab.driver.fault({ path: '/verify', lose: 'request' }), 'network'],
  [
    'the fifth wrong code',
    async () => {
      // Four tries here, each awaited; the test itself enters the fifth, which is the one to be
      // blocked.
      for (let tries = 0; tries < 4; tries++) await enter(wrongCode())
    },
    'blocked',
  ],
])('%s is told apart, and the next can be typed', async (_case, prepare, fault) => {
  await ask()
  await prepare()
  await enter(wrongCode())
  expect(state()).toMatchObject({ codeFault: fault, code: '', isVerifying: false })
})

test('an account of another kind is no lost connection', async () => {
  // The code entered is the right one, so the fault can come from this error alone.
  refuseWith = new WrongAccountTypeError('practitioner')
  await ask()
  await enter(state().devCode ?? '')
  expect(state().codeFault).toBe('accountType')
})

// Only a message in the service's own form is shown as it stands; a page of HTML counts as a
// network fault.
test.each<[object | string, unknown]>([
  [{ statusCode: 400, message: 'This number is blocked' }, { message: 'This number is blocked' }],
  ['<h1>Bad request</h1>', 'network'],
])('a number refused with %o keeps what was typed', async (body, fault) => {
  lab.driver.fault({ path: '/auth/app/otp/request', answer: { status: 400, body } })
  await ask()
  expect(state()).toMatchObject({ step: 'phone', phoneText: '912 111 0001', phoneFault: fault })
})
