import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type KeyValueStorage, storedValues } from '../page/storage.ts'
import { signOutRegistry } from '../session/on-sign-out.ts'
import { useAuthStore } from '../session/page-session.ts'
import { type AppLockTimeout, createAppLockStore, useAppLockStore } from './app-lock-store.ts'
import { hashPin } from './pin.ts'

let device: KeyValueStorage
const openTab = () => createAppLockStore(storedValues(() => device))

beforeEach(() => {
  vi.useFakeTimers()
  const kept = new Map<string, string>()
  device = {
    getItem: (key) => kept.get(key) ?? null,
    setItem: (key, value) => void kept.set(key, value),
    removeItem: (key) => void kept.delete(key),
  }
})

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

it('makes the digest that devices already hold', async () => {
  const digest = await hashPin('1234', 'AAECAwQFBgcICQoLDA0ODw==')
  expect(digest).toBe('a+WjtvmSHrKjLQXPT+VD5vNXhM75TunJR1JvVwFj5/E=')
})

it('salts every PIN anew, starts locked, and opens for the right PIN alone', async () => {
  const tab = openTab()
  await tab.getState().setPin('1234')
  const first = tab.getState().config
  await tab.getState().setPin('1234')
  expect(tab.getState().config?.salt).not.toBe(first?.salt)
  expect(tab.getState().config?.pinHash).not.toBe(first?.pinHash)

  const reloaded = openTab()
  expect(reloaded.getState().locked).toBe(true)
  expect(await reloaded.getState().unlockWithPin('4321')).toBe(false)
  expect(reloaded.getState().locked).toBe(true)
  expect(await reloaded.getState().unlockWithPin('1234')).toBe(true)
  expect(reloaded.getState().locked).toBe(false)
})

it.each<[AppLockTimeout, number, boolean]>([
  ['immediate', 0, true],
  ['1min', 59_999, false],
  ['1min', 60_000, true],
  ['5min', 299_999, false],
  ['5min', 300_000, true],
  ['immediate', -1, true],
  ['5min', -3_600_000, true],
])('set to %s and hidden for %d ms, locked is %s', async (timeout, hiddenMs, isLocked) => {
  const tab = openTab()
  await tab.getState().setPin('1234')
  tab.getState().setTimeoutOption(timeout)
  tab.getState().noteHidden()
  vi.setSystemTime(Date.now() + hiddenMs)
  tab.getState().noteVisible()
  expect(tab.getState().locked).toBe(isLocked)
})

it('locks when the clock was set back to the minute in which the page was hidden', async () => {
  const tab = openTab()
  await tab.getState().setPin('1234')
  const hiddenAt = Date.now()
  tab.getState().noteHidden()
  vi.advanceTimersByTime(3_600_000)
  vi.setSystemTime(hiddenAt + 1000)
  tab.getState().noteVisible()
  expect(tab.getState().locked).toBe(true)
})

it('locks a tab that was away while another one set the PIN', async () => {
  const tab = openTab()
  tab.getState().noteHidden()
  await openTab().getState().setPin('1234')
  vi.advanceTimersByTime(60_000)
  tab.getState().noteVisible()
  expect(tab.getState().locked).toBe(true)
})

it('never brings back the PIN that another tab has replaced or removed', async () => {
  const tab = openTab()
  await tab.getState().setPin('1111')
  const other = openTab()
  await other.getState().setPin('2222')

  tab.getState().setTimeoutOption('5min')
  tab.getState().disableBiometric()
  expect(await tab.getState().verifyPin('1111')).toBe(false)
  expect(await openTab().getState().verifyPin('2222')).toBe(true)

  other.getState().disable()
  tab.getState().setTimeoutOption('immediate')
  expect(tab.getState().enabled()).toBe(false)
  expect(openTab().getState().locked).toBe(false)
})

it.each([null, '2222'])('adds no passkey to a lock that has become %s meanwhile', async (next) => {
  const tab = openTab()
  await tab.getState().setPin('1234')
  const create = async () => {
    openTab().getState().disable()
    if (next) await openTab().getState().setPin(next)
    return { rawId: new ArrayBuffer(4) }
  }
  vi.stubGlobal('navigator', { credentials: { create } })
  expect(await tab.getState().enableBiometric()).toBe(false)
  expect(openTab().getState().config?.biometricCredId ?? null).toBe(null)
  expect(openTab().getState().enabled()).toBe(next !== null)
})

it('keeps the old lock when the device stores no new one', async () => {
  const tab = openTab()
  await tab.getState().setPin('1111')
  device.setItem = () => {
    throw new Error('full')
  }
  await expect(tab.getState().setPin('2222')).rejects.toThrow()
  expect(() => tab.getState().setTimeoutOption('5min')).toThrow()
  expect(tab.getState().config?.timeout).toBe('1min')
  expect(await tab.getState().verifyPin('1111')).toBe(true)
})

it('forgets the lock at sign-out, and finds that of the next session', async () => {
  vi.stubGlobal('localStorage', device)
  await useAppLockStore.getState().setPin('1111')

  // Another tab signs out and in again, and its new user sets a PIN; this tab only follows.
  signOutRegistry.runNow('stores')
  expect(useAppLockStore.getState().enabled()).toBe(false)
  await openTab().getState().setPin('2222')
  useAuthStore.setState({ isAuthenticated: true })
  expect(useAppLockStore.getState().locked).toBe(true)
  expect(await useAppLockStore.getState().unlockWithPin('2222')).toBe(true)

  signOutRegistry.runNow('stores')
  signOutRegistry.runNow('storage')
  expect(openTab().getState().enabled()).toBe(false)
})
