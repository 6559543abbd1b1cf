/*
 * Runs the contact cache against a `localStorage` made from a Map, with the token put both there
 * and in the auth store. Saving waits for a microtask, so the tests await `soon()` before they
 * look at what was written. The cache is a module variable that outlasts a test, which is why each
 * one begins with a sign-out.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { signOutRegistry } from '../session/on-sign-out.ts'
import { useAuthStore } from '../session/page-session.ts'
import { contactDisplayName, contactUsername, rememberContact } from './contact-names.ts'

const NAMES = 'quorel_contact_names_v1'
const TOKEN = 'quorel_token'

let stored: Map<string, string>
const soon = () => Promise.resolve()

function signIn(token: string) {
  stored.set(TOKEN, token)
  useAuthStore.setState({ token })
}

/** Signs out as the session does: this tab's memory first, then what all tabs share. */
function signOut() {
  useAuthStore.getState().clearAuth()
  signOutRegistry.runNow('stores')
  stored.clear()
}

const storedNames = () => JSON.parse(stored.get(NAMES) ?? '{}')

beforeEach(() => {
  stored = new Map()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: vi.fn((key: string, value: string) => stored.set(key, value)),
    removeItem: (key: string) => stored.delete(key),
  })
  signOut()
  signIn('of Sara')
})

test('many contacts are written at once, and only once, and an empty name keeps the known one', async () => {
  for (let i = 0; i < 50; i++) rememberContact(`u${i}`, { username: `user${i}` })
  rememberContact('u1', { username: '', displayName: 'Reza' })
  rememberContact('u1', { username: 'reza' })
  await soon()
  // Both names are known already, so this call returns before it queues a second save.
  rememberContact('u1', { displayName: 'Reza' })
  await soon()

  expect(localStorage.setItem).toHaveBeenCalledOnce()
  expect(Object.keys(storedNames())).toHaveLength(50)
  expect(storedNames().u1).toEqual({ username: 'reza', displayName: 'Reza' })
  expect([contactDisplayName('u1'), contactDisplayName('u2'), contactUsername('u1')]).toEqual([
    'Reza',
    '@user2',
    'reza',
  ])
})

test('no contact comes back after the sign-out', async () => {
  rememberContact('u1', { displayName: 'Reza' })
  signOut()
  // With no token this lands in a throwaway Map, and the save queued before the sign-out finds no
  // names to write.
  rememberContact('u2', { displayName: 'From a late answer' })
  await soon()
  expect(stored.size).toBe(0)

  signIn('of Ali')
  expect([contactDisplayName('u1'), contactDisplayName('u2')]).toEqual([undefined, undefined])
})

test('a tab that has not heard of the sign-out in another one writes no names', async () => {
  rememberContact('u1', { displayName: 'Reza' })
  // Only the device changes hands: this page still holds Sara's token and names when the queued
  // save runs.
  stored.clear()
  stored.set(TOKEN, 'of Ali')
  await soon()
  expect(storedNames()).toEqual({})
})
