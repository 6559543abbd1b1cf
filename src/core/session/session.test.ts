import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { createLab, type Lab } from '../../../services/lab.ts'
import { createFakeClock, type FakeClock } from '../../../services/testing/fake-clock.ts'
import { AMIR, MARYAM } from '../../../services/testing/people.ts'
import { tokenExpiry } from './claims.ts'
import { createFakeDevice, type FakeTab } from './testing/fake-device.ts'

const MINUTE = 60_000

let clock: FakeClock
let lab: Lab
let device: ReturnType<typeof createFakeDevice>
let refreshes: number
/** How far the device's clock is ahead of the service's. */
let ahead: number

beforeEach(() => {
  clock = createFakeClock()
  ahead = 0
  lab = createLab({ clock })
  refreshes = 0
  const counting: typeof fetch = (input, init) => {
    if (String(input).endsWith('/auth/token/refresh')) refreshes++
    return lab.fetch(input as string, init)
  }
  const ownClock = { ...clock, now: () => clock.now() + ahead }
  device = createFakeDevice(counting, ownClock, lab.config.authBaseUrl)
})

afterEach(() => {
  expect(lab.complaints).toEqual([])
  lab.close()
})

function signIn(tab: FakeTab, phone = MARYAM) {
  const { access_token, refresh_token, expires_in } = lab.driver.signIn(phone)
  tab.applyLoginSession({
    accessToken: access_token,
    refreshToken: refresh_token,
    expiresIn: expires_in,
  })
}

const uid = (phone: string) => lab.driver.person(phone).uid
const storedSession = () => JSON.parse(device.stored.get('quorel_user') ?? 'null')

async function signedInTabs(options?: { withLocks: boolean }) {
  const one = device.openTab(options)
  signIn(one)
  const other = device.openTab(options)
  await other.checkAuth()
  return [one, other] as const
}

describe('refresh', () => {
  it('runs once for everybody who asks meanwhile', async () => {
    const tab = device.openTab()
    signIn(tab)
    const tokens = await Promise.all([1, 2, 3].map(() => tab.refreshAccessToken()))
    expect(new Set(tokens)).toEqual(new Set([tab.state().token]))
    expect(refreshes).toBe(1)
  })

  it('is spent once by two tabs that need it together, and either can refresh next', async () => {
    const [one, other] = await signedInTabs()
    await Promise.all([one.refreshAccessToken(), other.refreshAccessToken()])
    expect(refreshes).toBe(1)
    expect(other.state().token).toBe(one.state().token)

    for (const tab of [other, one, other]) {
      await clock.advance(100)
      await tab.refreshAccessToken()
    }
    await clock.advance(100)
    expect(refreshes).toBe(4)
    expect(one.state()).toMatchObject({ isAuthenticated: true, token: other.state().token })
    expect(lab.driver.liveRefreshTokens(MARYAM)).toEqual([storedSession().refreshToken.tok])
  })

  it('takes the newer refresh token when another tab was faster', async () => {
    const [one, other] = await signedInTabs({ withLocks: false })
    lab.driver.fault({ path: '/auth/token/refresh', delay: 2000, lose: 'request' })
    const late = one.refreshAccessToken()
    late.catch(() => {})
    await clock.settle()
    await other.refreshAccessToken()
    await clock.advance(3000)
    await expect(late).rejects.toThrow()
    await expect(one.refreshAccessToken()).resolves.toBeTruthy()
    expect(one.state().isAuthenticated).toBe(true)
  })

  it('is not repeated by a tab that gets the lock before the news', async () => {
    const one = device.openTab()
    signIn(one)
    const other = device.openTab({ hearsAfterMs: 30, lags: true })
    await other.checkAuth()
    const both = Promise.all([one.refreshAccessToken(), other.refreshAccessToken()])
    await clock.advance(50)
    expect(refreshes).toBe(1)
    expect(await both).toEqual([one.state().token, one.state().token])
  })

  it('runs on when its callers give up, holds the page, and keeps the late answer', async () => {
    const tab = device.openTab()
    signIn(tab)
    const first = tab.state().token
    lab.driver.fault({ path: '/auth/token/refresh', delay: 50_000 })
    for (const _caller of [1, 2, 3]) {
      const outcome = tab.refreshAccessToken().catch((error: unknown) => error)
      await clock.advance(15_000)
      expect(await outcome).toMatchObject({ kind: 'timeout' })
    }
    expect(tab.isHeld()).toBe(true)
    await clock.advance(5000)
    expect(refreshes).toBe(1)
    expect(tab.isHeld()).toBe(false)
    expect(tab.state().token).not.toBe(first)
    expect(lab.driver.liveRefreshTokens(MARYAM)).toEqual([storedSession().refreshToken.tok])
  })

  it('happens two minutes before the token ends, and again each minute while offline', async () => {
    const tab = device.openTab()
    signIn(tab)
    const first = tab.state().token
    await clock.advance(3 * MINUTE - 1000)
    expect(tab.state().token).toBe(first)

    lab.driver.fault({ path: '/auth/token/refresh', lose: 'request', times: 3 })
    await clock.advance(2 * MINUTE + 2000)
    expect(refreshes).toBe(3)
    expect(tab.state()).toMatchObject({ isAuthenticated: true, token: first })
    await clock.advance(MINUTE)
    expect(tab.state().token).not.toBe(first)
  })

  it.each([3, 5, 60])(
    'rests for two minutes, in all tabs together, where the clock is %i minutes ahead',
    async (minutes) => {
      ahead = minutes * MINUTE
      const tabs = await signedInTabs()
      refreshes = 0
      for (let look = 0; look < 40; look++) {
        await clock.advance(MINUTE / 4)
        tabs[look % 2]?.show()
      }
      await clock.settle()
      expect(refreshes).toBe(5)
    },
  )

  it('rests for half of a token’s life where that is shorter', async () => {
    ahead = 10 * MINUTE
    const { access_token, refresh_token } = lab.driver.signIn(MARYAM)
    const tab = device.openTab()
    tab.applyLoginSession({ accessToken: access_token, refreshToken: refresh_token, expiresIn: 60 })
    await clock.advance(29_000)
    expect(refreshes).toBe(0)
    await clock.advance(2000)
    expect(refreshes).toBe(1)
  })

  it('is not repeated after that of a tab of an earlier version', async () => {
    const [one, other] = await signedInTabs()
    const { access_token, refresh_token: tok } = lab.driver.signIn(MARYAM)
    const { refreshToken, ...session } = storedSession()
    const waiting = await one.withRefreshLock(async () => {
      const renewed = other.refreshAccessToken()
      await clock.settle()
      const record = { tok, exp: refreshToken.exp, did: refreshToken.did }
      device.stored.set('quorel_user', JSON.stringify({ ...session, refreshToken: record }))
      device.stored.set('quorel_token', access_token)
      return { renewed }
    })
    expect(await waiting.renewed).toBe(access_token)
    expect(refreshes).toBe(0)
  })

  it.each([
    ['was set right', 10, 0],
    ['was set ahead', 0, 10],
  ])('comes before the token ends, also after the clock %s', async (_, before, after) => {
    ahead = before * MINUTE
    const [one, other] = await signedInTabs()
    await clock.advance(2.5 * MINUTE)
    ahead = after * MINUTE
    for (let look = 0; look < 60; look++) {
      await clock.advance(MINUTE / 4)
      if (look % 3 === 0) other.show()
      expect((tokenExpiry(one.storedToken() ?? '') ?? 0) * 1000).toBeGreaterThan(clock.now())
    }
  })

  it('signs every tab out when the service refuses for good', async () => {
    const [one, other] = await signedInTabs()
    lab.driver.revokeRefreshToken(storedSession().refreshToken.tok)
    await expect(one.refreshAccessToken()).rejects.toMatchObject({ status: 401 })
    await clock.advance(100)
    for (const tab of [one, other]) {
      expect(tab.state()).toMatchObject({ isAuthenticated: false, wasEnded: true })
    }
    expect(device.stored.size).toBe(0)
  })
})

describe('an identity call that is answered 401', () => {
  const refusal = { status: 401, body: { statusCode: 401, message: 'Unauthorized' } }

  it.each([
    { times: 1, outcome: 'fulfilled' },
    { times: 2, outcome: 'rejected' },
  ])('$times times is $outcome, after one refresh', async ({ times, outcome }) => {
    const tab = device.openTab()
    signIn(tab)
    lab.driver.fault({ path: '/identity/me', answer: refusal, times })
    const saving = tab.authApi.updateMe(tab.storedToken() ?? '', { firstName: 'Mina' })
    expect(await Promise.allSettled([saving])).toMatchObject([{ status: outcome }])
    expect(refreshes).toBe(1)
  })

  it('is not repeated where that means a wrong code', async () => {
    const tab = device.openTab()
    signIn(tab)
    lab.driver.fault({ path: '/deletion', answer: refusal })
    const asking = tab.authApi.schedulePersonaDeletion(tab.storedToken() ?? '', 'family', '000000')
    await expect(asking).rejects.toMatchObject({ status: 401 })
    expect(refreshes).toBe(0)
  })

  it('is not repeated for the next person', async () => {
    const tab = device.openTab()
    signIn(tab)
    lab.driver.fault({ path: '/identity/me', answer: refusal })
    const saving = tab.authApi.updateMe(tab.storedToken() ?? '', { firstName: 'Mina' })
    signIn(tab, AMIR)
    await expect(saving).rejects.toMatchObject({ status: 401 })
  })
})

it.each(['', {}])('an account that is answered with %j has not been read', async (body) => {
  const tab = device.openTab()
  signIn(tab)
  lab.driver.fault({ path: '/identity/me', answer: { status: 200, body } })
  const reading = tab.authApi.getMe(tab.storedToken() ?? '')
  await expect(reading).rejects.toMatchObject({ kind: 'bad_body' })
})

describe('restore', () => {
  const cases = {
    'a valid token': { after: 0, signedIn: true, calls: 0 },
    'a token in its last minute': { after: 4.5 * MINUTE, signedIn: true, calls: 1 },
    'an expired token, offline': { after: 9 * MINUTE, offline: true, signedIn: true, calls: 1 },
    'an expired token, and no answer': { after: 9 * MINUTE, hangs: true, signedIn: true, calls: 1 },
    'a refused refresh': { after: 9 * MINUTE, refused: true, signedIn: false, calls: 1 },
    'half a session': { after: 0, lost: 'quorel_user', signedIn: false, calls: 0 },
    'a persona that is not admitted': { after: 0, apc: 'specialist', signedIn: false, calls: 0 },
  }
  it.each(Object.entries(cases))('with %s', async (_name, given) => {
    const { access_token, refresh_token } = lab.driver.signIn(MARYAM)
    const [head, payload, signature] = access_token.split('.')
    const claims = JSON.parse(atob(payload ?? ''))
    if ('apc' in given) claims.apc = given.apc
    const token = [head, btoa(JSON.stringify(claims)), signature].join('.')
    const user = { id: claims.uid, name: 'Maryam' }
    const record = { tok: refresh_token, exp: 0, did: 'quorel-auth' }
    device.stored.set('quorel_token', 'apc' in given ? token : access_token)
    device.stored.set(
      'quorel_user',
      JSON.stringify({ user, userId: claims.uid, refreshToken: record }),
    )
    if ('lost' in given) device.stored.delete(given.lost)
    if ('refused' in given) lab.driver.revokeRefreshToken(refresh_token)
    if ('offline' in given) lab.driver.fault({ path: '/auth/token/refresh', lose: 'request' })
    if ('hangs' in given) lab.driver.fault({ path: '/auth/token/refresh', delay: MINUTE })
    await clock.advance(given.after)

    const tab = device.openTab()
    expect(tab.state().isHydrating).toBe(true)
    void tab.checkAuth()
    await clock.advance(3000)
    expect(tab.state()).toMatchObject({ isAuthenticated: given.signedIn, isHydrating: false })
    expect(tab.state().wasEnded).toBe('refused' in given || 'apc' in given)
    expect(refreshes).toBe(given.calls)
    if (!given.signedIn && !('lost' in given)) expect(device.stored.size).toBe(0)
  })
})

describe('sign-out', () => {
  it('revokes, runs every reset in its order, and leaves only what is no part of the account', async () => {
    const tab = device.openTab()
    signIn(tab)
    for (const key of ['quorel_refresh_token', 'quorel_contact_names_v1', 'quorel_lang']) {
      device.stored.set(key, '…')
    }
    const seen: string[] = []
    const errors = vi.spyOn(console, 'error').mockImplementation(() => {})
    tab.onSignOut('storage', () => void seen.push('storage'))
    tab.onSignOut('stores', () => void seen.push(`stores, ${tab.state().token}`))
    tab.onSignOut('sockets', () => {
      throw new Error('This one is broken')
    })
    tab.onSignOut('sockets', () => void seen.push('sockets'))
    tab.onSignOut('device', async () => {
      await clock.settle()
      seen.push(`device, ${tab.storedToken() !== null}`)
    })

    const [first, second] = await Promise.all([tab.logout(), tab.logout()])
    expect(first).toEqual({ revoked: true })
    expect(second).toBe(first)
    expect(tab.state().wasEnded).toBe(false)
    expect(seen).toEqual(['device, true', 'sockets', 'stores, null', 'storage'])
    expect(errors).toHaveBeenCalledOnce()
    expect([...device.stored.keys()]).toEqual(['quorel_lang'])
    expect(lab.driver.liveRefreshTokens(MARYAM)).toEqual([])
    errors.mockRestore()
  })

  it.each([
    ['goes at once with their own sign-out', false, MARYAM, [MARYAM]],
    ['waits for the same person where the service has ended the session', true, MARYAM, []],
    ['goes before anybody else is signed in', true, AMIR, [null]],
  ])('what somebody had not sent %s', async (_, wasEnded, next, cleared) => {
    const tab = device.openTab()
    signIn(tab)
    const seen: unknown[] = []
    tab.onSignOut('words', () => void seen.push(tab.state().userId))
    await tab.logout(wasEnded)
    signIn(tab, next)
    signIn(tab, next)
    expect(seen).toEqual(cleared.map(() => null))
  })

  it('comes first in a tab that wakes up with the token of another person', async () => {
    const one = device.openTab()
    signIn(one)
    const asleep = device.openTab({ hearsAfterMs: MINUTE })
    await asleep.checkAuth()
    const seen: unknown[] = []
    for (const group of ['stores', 'words'] as const) {
      asleep.onSignOut(group, () => void seen.push(`${group}, ${asleep.state().userId}`))
    }
    await one.logout()
    const late = asleep.refreshAccessToken()
    signIn(one, AMIR)
    await late.catch(() => {})
    expect([asleep.state().userId, seen]).toEqual([uid(AMIR), ['stores, null', 'words, null']])
  })

  it('comes first where an answer signs somebody in over another person', () => {
    const tab = device.openTab()
    signIn(tab)
    device.stored.set('quorel_contact_names_v1', 'hers')
    const seen: unknown[] = []
    tab.onSignOut('stores', () => void seen.push(tab.state().userId))
    signIn(tab)
    expect(seen).toEqual([])
    signIn(tab, AMIR)
    expect(seen).toEqual([null])
    expect(device.stored.has('quorel_contact_names_v1')).toBe(false)
    expect(tab.state()).toMatchObject({ isAuthenticated: true, userId: uid(AMIR) })
  })

  it('says so when the service could not be told', async () => {
    const tab = device.openTab()
    signIn(tab)
    const errors = vi.spyOn(console, 'error').mockImplementation(() => {})
    lab.driver.fault({ path: '/auth/logout', lose: 'request' })
    await expect(tab.logout()).resolves.toEqual({ revoked: false })
    expect(tab.state().isAuthenticated).toBe(false)
    errors.mockRestore()
  })

  it.each([true, false])(
    'is not undone by a refresh that ends later (locks: %s)',
    async (withLocks) => {
      const [one, other] = await signedInTabs({ withLocks })
      lab.driver.fault({ path: '/auth/token/refresh', delay: 5000 })
      const late = other.refreshAccessToken()
      late.catch(() => {})
      await clock.settle()
      const out = one.logout()
      await clock.advance(10_000)
      await expect(out).resolves.toEqual({ revoked: true })
      expect(one.state().isAuthenticated).toBe(false)
      expect(other.state().isAuthenticated).toBe(false)
      expect(device.stored.size).toBe(0)
      expect(lab.driver.liveRefreshTokens(MARYAM)).toEqual([])
    },
  )

  it('is not undone by a refresh that another tab needs meanwhile', async () => {
    const [one, other] = await signedInTabs()
    const errors = vi.spyOn(console, 'error').mockImplementation(() => {})
    lab.driver.fault({ path: '/auth/logout', delay: 10_000, lose: 'request' })
    const out = one.logout()
    await clock.advance(1000)
    other.refreshAccessToken().catch(() => {})
    await clock.advance(20_000)
    await expect(out).resolves.toEqual({ revoked: false })
    expect([one, other].map((tab) => tab.state().isAuthenticated)).toEqual([false, false])
    errors.mockRestore()
  })

  it('is final for a refresh that ends after the same person signed in again', async () => {
    const [one, other] = await signedInTabs({ withLocks: false })
    lab.driver.fault({ path: '/auth/token/refresh', delay: 5000 })
    clock.setTimeout(other.runScheduledRefresh, 0)
    await clock.advance(1)
    await one.logout()
    signIn(one)
    await clock.advance(10_000)
    expect(other.state().token).toBe(one.state().token)
    expect(lab.driver.liveRefreshTokens(MARYAM)).toEqual([storedSession().refreshToken.tok])
  })

  it('that ends late leaves a session alone that began meanwhile', async () => {
    const [one, other] = await signedInTabs()
    const sleeper = device.openTab({ hearsAfterMs: 5000 })
    await sleeper.checkAuth()
    lab.driver.fault({ path: '/auth/logout', delay: 10_000 })
    const out = one.logout()
    await clock.advance(1000)
    signIn(other, AMIR)
    await clock.advance(20_000)
    await out

    for (const tab of [one, other, sleeper]) {
      expect(tab.state()).toMatchObject({ isAuthenticated: true, userId: uid(AMIR) })
    }
    expect(storedSession().userId).toBe(uid(AMIR))
    expect(lab.driver.liveRefreshTokens(MARYAM)).toEqual([])
    expect(lab.driver.liveRefreshTokens(AMIR)).toHaveLength(1)
  })

  it('reaches the other tabs, which clear their memory and follow the next sign-in', async () => {
    const [one, other] = await signedInTabs()
    const seen: string[] = []
    other.onSignOut('device', () => void seen.push('device'))
    other.onSignOut('stores', () => void seen.push('stores'))
    other.onSignOut('storage', () => void seen.push('storage'))
    await one.logout()
    await clock.advance(100)
    expect(other.state().isAuthenticated).toBe(false)
    expect(seen).toEqual(['stores'])

    signIn(one, AMIR)
    await clock.advance(100)
    expect(other.state()).toMatchObject({ isAuthenticated: true, userId: uid(AMIR) })
  })

  it('also reaches a tab that heard nothing of it, as soon as somebody looks there', async () => {
    const one = device.openTab()
    signIn(one)
    const aside = device.openTab({ hearsAfterMs: 10 * MINUTE })
    await aside.checkAuth()
    await one.logout()
    expect(aside.state().userId).toBe(uid(MARYAM))
    aside.show()
    expect(aside.state().isAuthenticated).toBe(false)

    signIn(one, AMIR)
    aside.show()
    await clock.settle()
    expect(aside.state().userId).toBe(uid(AMIR))
  })
})
