import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import type { IdentityMe } from '#core/session/auth-client.ts'
import { createFakeDevice } from '#core/session/testing/fake-device.ts'
import type { Fault } from '../../../services/ground/faults.ts'
import { createLab, type Lab } from '../../../services/lab.ts'
import { createFakeClock, type FakeClock } from '../../../services/testing/fake-clock.ts'
import { ELHAM, MARYAM } from '../../../services/testing/people.ts'
import { createDeletionApi } from './deletion-api.ts'
import { requestCodeErrorKind } from './deletion-failures.ts'
import { createDeletionWrites } from './deletion-writes.ts'
import { parsePendingDeletions } from './pending-deletions.ts'

const MINUTE = 60_000
const path = /\/personas\/\w+\/deletion$/

let clock: FakeClock
let lab: Lab

beforeEach(() => {
  clock = createFakeClock()
  lab = createLab({ clock })
})

afterEach(() => {
  expect(lab.complaints).toEqual([])
  lab.close()
})

/** A page whose timers stand still, as those of a hidden one do: no token is renewed ahead. */
function openPage(phone: string) {
  const asleep = {
    ...clock,
    setTimeout: (run: () => void, ms: number) => ms < MINUTE && clock.setTimeout(run, ms),
  }
  const tab = createFakeDevice(lab.fetch, asleep, lab.config.authBaseUrl).openTab()
  const { uid, access_token, refresh_token } = lab.driver.signIn(phone)
  tab.applyLoginSession({ accessToken: access_token, refreshToken: refresh_token })
  let me: IdentityMe | undefined = { uid }
  const api = createDeletionApi(tab.authApi, tab, clock)
  const writes = createDeletionWrites(api, {
    userId: () => tab.state().userId,
    change(change) {
      me = change(me)
    },
  })
  return {
    ...writes,
    tab,
    askForCode: async () => (await api.requestCode()).devCode ?? '',
    shown: () => parsePendingDeletions(me?.pendingDeletions).map(({ persona }) => persona),
  }
}

const held = (phone: string) => lab.driver.pendingDeletionsOf(phone).map(({ persona }) => persona)

async function outcomeUnder(
  fault: Omit<Fault, 'path'>,
  canRead: boolean,
  write: () => Promise<string>,
) {
  lab.driver.fault({ path, ...fault })
  if (!canRead) lab.driver.fault({ path: '/identity/me', lose: 'request' })
  const outcome = write()
  await clock.advance(20_000)
  return outcome
}

describe('scheduling', () => {
  it.each<[Omit<Fault, 'path'>, boolean, string, string[], string[]]>([
    [{}, false, 'done', ['account'], ['account']],
    [{ lose: 'answer' }, true, 'done', ['account'], ['account']],
    [{ delay: 16_000 }, true, 'done', ['account'], ['account']],
    [{ twice: true }, true, 'done', ['account'], ['account']],
    [{ lose: 'answer' }, false, 'schedule_unconfirmed', [], ['account']],
    [{ answer: { status: 504, body: 'Gateway' } }, false, 'schedule_unconfirmed', [], []],
    [{ lose: 'request' }, true, 'failed', [], []],
    [{ answer: { status: 200, body: {} } }, true, 'failed', [], []],
  ])('with %j, account readable %s: %s', async (fault, canRead, outcome, shown, onService) => {
    const page = openPage(MARYAM)
    const code = await page.askForCode()
    expect(await outcomeUnder(fault, canRead, () => page.schedule('guardian', code))).toBe(outcome)
    expect(page.shown()).toEqual(shown)
    expect(held(MARYAM)).toEqual(onService)
  })

  it('names each refusal of the service, and schedules nothing', async () => {
    const page = openPage(MARYAM)
    lab.driver.obstructDeletion(MARYAM, 'undeliverableCode')
    expect(await page.askForCode().catch(requestCodeErrorKind)).toBe('delivery_failed')

    lab.driver.obstructDeletion(MARYAM, 'supportOnly')
    expect(await page.schedule('guardian', await page.askForCode())).toBe('contact_support')
    expect(await page.schedule('practitioner', await page.askForCode())).toBe('not_held')

    const late = await page.askForCode()
    expect(await page.askForCode().catch(requestCodeErrorKind)).toBe('resend_cooldown')
    await clock.advance(5 * MINUTE)
    expect(await page.schedule('guardian', late)).toBe('code_expired')

    await page.askForCode()
    const outcomes = []
    for (let tries = 0; tries < 5; tries++) outcomes.push(await page.schedule('guardian', late))
    expect(outcomes).toEqual([...Array(4).fill('wrong_code'), 'too_many_attempts'])
    expect([page.shown(), held(MARYAM)]).toEqual([[], []])
  })

  it('takes the right code although the access token has run out since it was sent', async () => {
    const page = openPage(ELHAM)
    await clock.advance((lab.driver.signIn(ELHAM).expires_in - 120) * 1000)
    const code = await page.askForCode()
    await clock.advance(3 * MINUTE)
    expect(await page.schedule('guardian', code)).toBe('done')
    expect(held(ELHAM)).toEqual(['family'])
  })

  it('takes the right code although the service no longer takes a token that looks valid', async () => {
    const page = openPage(ELHAM)
    const code = await page.askForCode()
    await clock.advance(1000)
    lab.driver.expireAccessTokens()
    expect(await page.schedule('guardian', code)).toBe('done')
    expect(held(ELHAM)).toEqual(['family'])
  })

  it('leaves no trace on a page whose user has signed out meanwhile', async () => {
    const page = openPage(MARYAM)
    lab.driver.fault({ path, delay: 5000 })
    const outcome = page.schedule('guardian', await page.askForCode())
    await clock.settle()
    await page.tab.logout()
    await clock.advance(5000)
    expect([await outcome, page.shown()]).toEqual(['abandoned', []])
  })
})

describe('cancelling', () => {
  it.each<[Omit<Fault, 'path'>, boolean, string, string[], string[]]>([
    [{}, false, 'done', [], []],
    [{ twice: true }, false, 'done', [], []],
    [{ lose: 'answer' }, true, 'done', [], []],
    [{ lose: 'answer' }, false, 'cancel_unconfirmed', ['guardian'], []],
    [{ lose: 'request' }, true, 'failed', ['guardian'], ['family']],
    [
      { answer: { status: 404, body: 'DELETION_NOT_FOUND' } },
      true,
      'failed',
      ['guardian'],
      ['family'],
    ],
  ])('with %j, account readable %s: %s', async (fault, canRead, outcome, shown, onService) => {
    const page = openPage(ELHAM)
    await page.schedule('guardian', await page.askForCode())
    expect(await outcomeUnder(fault, canRead, () => page.cancel('guardian'))).toBe(outcome)
    expect(page.shown()).toEqual(shown)
    expect(held(ELHAM)).toEqual(onService)
  })

  it('comes too late once the time of grace is over', async () => {
    const page = openPage(ELHAM)
    lab.driver.delete(ELHAM, 'practitioner')
    expect(await page.cancel('practitioner')).toBe('cancel_too_late')
  })
})
