import { beforeEach, expect, test, vi } from 'vitest'
import { rememberContact } from '#core/people/contact-names.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { peopleDirectory } from '#realtime/people/people-directory.ts'
import { partyName, rememberLumethName, resolveDisplayName } from './names.ts'

/** The lookups that have begun, to be answered with a name. */
let asked: ((name: string | null) => void)[]
let people = 0

const signInAnother = () => useAuthStore.setState({ userId: `me${people++}`, token: 'token' })
const settled = () => new Promise((resolve) => setTimeout(resolve))

beforeEach(() => {
  signInAnother()
  asked = []
  vi.spyOn(peopleDirectory, 'lookup').mockImplementation(
    (uid) => new Promise((resolve) => asked.push((displayName) => resolve({ uid, displayName }))),
  )
})

test('a family is looked up once, even in vain, and not at all when it is a contact', async () => {
  rememberContact('friend', { displayName: 'Sara' })
  rememberContact('stranger', { username: 'narges' })
  const names = Promise.all(['friend', 'stranger', 'stranger'].map(resolveDisplayName))
  await settled()
  asked[0]?.(null)
  expect(await names).toEqual(['Sara', null, null])
  expect(await resolveDisplayName('stranger')).toBeNull()
  expect(asked).toHaveLength(1)
})

test('a long list is looked up a few at a time', async () => {
  const names = Promise.all([...'abcdef'].map(resolveDisplayName))
  await settled()
  expect(asked).toHaveLength(4)
  for (const index of [0, 1, 2, 3, 4, 5]) {
    asked[index]?.(`Name ${index}`)
    await settled()
  }
  expect((await names)[5]).toBe('Name 5')
})

test('the next person finds no name, not even one that was still on its way', async () => {
  rememberLumethName('met', 'Narges')
  const late = resolveDisplayName('late')
  await settled()
  signInAnother()
  asked[0]?.('Shirin')
  expect(await late).toBeNull()
  void resolveDisplayName('met')
  void resolveDisplayName('late')
  await settled()
  expect(asked).toHaveLength(3)
})

test("an account's id is no name", () => {
  expect(
    [' Narges ', 'u1', 'FAM_a1B2', '', null].map((name) => partyName('u1', name, '?')),
  ).toEqual(['Narges', '?', '?', '?', '?'])
})
