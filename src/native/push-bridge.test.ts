import { expect, onTestFinished, test, vi } from 'vitest'
import { usePhoneRemoval } from '#core/notifications/phone-removal.ts'
import { signOutRegistry } from '#core/session/on-sign-out.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { installPushBridge } from './push-bridge.ts'
import { after, inShell, settled } from './testing/in-shell.ts'

// The address is read while the files load.
vi.hoisted(() => vi.stubGlobal('__QUOREL__', { notificationBaseUrl: 'https://push.example' }))

const TOKEN_LIFE_MS = 300_000
const exp = Math.floor((Date.now() + TOKEN_LIFE_MS) / 1000)
const tokenOf = (uid: string, apc = 'family') => `h.${btoa(JSON.stringify({ uid, apc, exp }))}.s`
const signIn = (userId: string, apc?: string) =>
  useAuthStore.setState({ userId, token: tokenOf(userId, apc) })

async function signOut() {
  await signOutRegistry.runDevice()
  // The session goes on changing while it is being revoked.
  useAuthStore.setState({ isLoading: true })
  await settled()
  useAuthStore.getState().clearAuth()
}

/** The service keeps one token for each device, and lets only its owner remove it. */
function start(prepare?: (shell: ReturnType<typeof inShell>) => void) {
  const shell = inShell()
  prepare?.(shell)
  const devices = new Map<string, string | null>()
  const network = { arrivesAfterMs: 0, losesAnswers: false, isDown: false, hasExpired: false }
  const opened: string[] = []
  const register = vi.fn(async (id: string, provider: string) => {
    const { token } = useAuthStore.getState()
    await after(network.arrivesAfterMs)
    if (!network.isDown) devices.set(`${provider} ${id}`, token)
    return !network.isDown && !network.losesAnswers
  })
  const unregister = vi.fn(async (id: string, provider: string, token: string) => {
    if (network.isDown) return null
    if (network.hasExpired) return false
    if (devices.get(`${provider} ${id}`) === token) devices.delete(`${provider} ${id}`)
    return true
  })
  const stop = installPushBridge({ register, unregister, navigate: (path) => opened.push(path) })
  onTestFinished(() => {
    stop()
    useAuthStore.getState().clearAuth()
  })
  const registered = async () => {
    await vi.runAllTimersAsync()
    return Object.fromEntries(devices)
  }
  return { ...shell, devices, network, register, unregister, registered, opened }
}

test('the phone is registered once for each persona, and removed while the token is valid', async () => {
  const { phone, register, unregister, registered } = start()
  expect(await registered()).toEqual({})
  expect(phone.asked('requestNotificationPermission')).toHaveLength(0)

  signIn('elham')
  useAuthStore.setState({ isLoading: false })
  expect(await registered()).toEqual({ 'fcm phone-1': tokenOf('elham') })
  signIn('elham', 'practitioner')
  expect(await registered()).toEqual({ 'fcm phone-1': tokenOf('elham', 'practitioner') })

  await signOutRegistry.runDevice()
  expect(await registered()).toEqual({})
  useAuthStore.getState().clearAuth()
  await settled()
  expect([register.mock.calls.length, unregister.mock.calls.length]).toEqual([2, 1])
  expect(phone.asked('requestNotificationPermission')).toHaveLength(1)
})

test.each([
  ['is on its way', { arrivesAfterMs: 5000 }],
  ['has lost its answer', { losesAnswers: true }],
])('a sign-out while the registration %s leaves the phone unregistered', async (_, trouble) => {
  const { network, registered } = start()
  Object.assign(network, trouble)
  signIn('maryam')
  await settled()
  await signOut()
  expect(await registered()).toEqual({})
})

test('a slow registration of the person before never has the last word', async () => {
  const { network, registered } = start()
  network.arrivesAfterMs = 5000
  signIn('maryam')
  await settled()
  await signOut()
  network.arrivesAfterMs = 0
  signIn('amir')
  expect(await registered()).toEqual({ 'fcm phone-1': tokenOf('amir') })
})

test('what fails is tried again: a registration at the next change, a removal as the sign-out ends', async () => {
  const { network, registered } = start()
  network.isDown = true
  signIn('maryam')
  expect(await registered()).toEqual({})
  network.isDown = false
  useAuthStore.setState({ isLoading: false })
  expect(await registered()).toEqual({ 'fcm phone-1': tokenOf('maryam') })

  network.isDown = true
  await signOutRegistry.runDevice()
  network.isDown = false
  useAuthStore.getState().clearAuth()
  expect(await registered()).toEqual({})
})

test.each([
  ['at once when it is back online', () => window.dispatchEvent(new Event('online'))],
  ['after a while', () => vi.advanceTimersByTimeAsync(60_000)],
  [
    'also when its clock is an hour ahead',
    () => {
      vi.setSystemTime(Date.now() + 3_600_000)
      return vi.advanceTimersByTimeAsync(60_000)
    },
  ],
])('a phone that was left without a network is removed %s', async (_, wait) => {
  const { network, registered, devices } = start()
  signIn('maryam')
  await registered()
  network.isDown = true
  await signOut()
  await settled()
  expect(usePhoneRemoval.getState().isUnconfirmed).toBe(true)

  network.isDown = false
  await wait()
  await settled()
  expect(Object.fromEntries(devices)).toEqual({})
  expect(usePhoneRemoval.getState().isUnconfirmed).toBe(false)
})

test('a removal is given up with its token, and the page says so until the next sign-in', async () => {
  const { network, unregister, registered } = start()
  signIn('maryam')
  await registered()
  network.isDown = true
  await signOut()
  Object.assign(network, { isDown: false, hasExpired: true })
  unregister.mockClear()
  expect(Object.keys(await registered())).toHaveLength(1)
  expect(unregister).toHaveBeenCalledOnce()
  expect(usePhoneRemoval.getState().isUnconfirmed).toBe(true)

  signIn('amir')
  expect(await registered()).toEqual({ 'fcm phone-1': tokenOf('amir') })
  expect(usePhoneRemoval.getState().isUnconfirmed).toBe(false)
})

test.each(['amir', 'maryam'])(
  'a removal that waits takes nothing from %s, who signs in next',
  async (next) => {
    const { network, registered } = start()
    signIn('maryam')
    await registered()
    network.isDown = true
    await signOut()
    signIn(next)
    await settled()
    network.isDown = false
    expect(await registered()).toEqual({ 'fcm phone-1': tokenOf(next) })
    expect(usePhoneRemoval.getState().isUnconfirmed).toBe(false)
  },
)

test('an id counts once the provider has issued it, and a new one replaces it', async () => {
  const { emit, network, registered } = start(({ phone }) => {
    phone.answers.getDeviceId = () => ({ deviceId: 'early', registered: false })
  })
  signIn('maryam')
  expect(await registered()).toEqual({})

  network.arrivesAfterMs = 1000
  emit('registered', { deviceId: 'first', provider: 'fcm' })
  await settled()
  emit('registered', { deviceId: 'second', provider: 'other' })
  emit('registered', { deviceId: '' })
  expect(await registered()).toEqual({ 'pushe second': tokenOf('maryam') })
})

test('a phone whose provider is late is removed once that names its id', async () => {
  const { emit, devices, registered } = start(({ phone }) => {
    phone.answers.getDeviceId = () => ({ deviceId: '', registered: false })
  })
  // An earlier start of the app has registered the phone.
  devices.set('fcm phone-1', tokenOf('maryam'))
  signIn('maryam')
  await settled()
  await signOut()
  await settled()
  expect(usePhoneRemoval.getState().isUnconfirmed, 'a phone may have no provider').toBe(false)
  emit('registered', { deviceId: 'phone-1', provider: 'fcm' })
  expect(await registered()).toEqual({})
})

const HOSTILE = [
  '//evil.example/x',
  '/\\evil.example',
  '/.//evil.example',
  '/\t/evil.example',
  'javascript:alert(1)',
  'data:text/html,x',
  'https://evil.example//evil.example/x',
]

test.each<[object, string | null]>([
  [{ data: '{"url":"/support","apc":"practitioner"}' }, '/support?apc=practitioner'],
  [{ data: { type: 'of.a.newer.service', url: '/x', apc: 'family' } }, '/?apc=family'],
  [{ data: { type: 'system', url: null }, url: '/settings' }, null],
  [{ data: { type: 'system', url: 'https://evil.example/x' } }, null],
  [{ data: 'null', url: '/settings' }, '/settings'],
  [{ url: 'https://any.example/chat/1?x=2#m' }, '/chat/1?x=2#m'],
  [{}, null],
  ...HOSTILE.flatMap((url): [object, null][] => [
    [{ url }, null],
    [{ data: { url } }, null],
  ]),
])('a tap on %j opens %s, also when it starts the app', async (notification, target) => {
  const { emit, opened } = start(({ phone }) => {
    phone.answers.getLaunchNotification = () => ({ notification })
  })
  await settled()
  emit('notificationTapped', notification)
  expect(opened).toEqual(target ? [target, target] : [])
})
