import { beforeEach, expect, it, vi } from 'vitest'
import { useAuthStore } from '#core/session/page-session.ts'
import type { SkillsProfile } from '#skills/api/records.ts'
import { inOrderOf, keepIds, keepPlaces, readKeptIds, sortKnown } from './places.ts'
import { arrange } from './use-places.ts'

const KEY = 'quorel_practitioner_clients_places'
const stored = new Map<string, string>()

const client = (id: string) => ({ id, displayName: id, subjectRef: id }) as SkillsProfile
const clients = (ids: string) => ids.split(' ').map(client)
const idsOf = (all: readonly { id: string }[]) => all.map(({ id }) => id).join(' ')

beforeEach(() => {
  stored.clear()
  stored.set('quorel_token', 'of Elham')
  useAuthStore.setState({ token: 'of Elham' })
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
    removeItem: (key: string) => stored.delete(key),
  })
})

it('keeps the ids of each order, and nothing else', () => {
  keepIds('activity', clients('a b'))
  keepIds('connected', clients('b a'))
  expect([readKeptIds('activity'), readKeptIds('connected'), readKeptIds('name')]).toEqual([
    ['a', 'b'],
    ['b', 'a'],
    null,
  ])
  expect(JSON.parse(stored.get(KEY) ?? '')).toEqual({ activity: ['a', 'b'], connected: ['b', 'a'] })
})

it('keeps nothing for a session that another tab has ended', () => {
  stored.set('quorel_token', 'of somebody else')
  keepIds('activity', clients('a b'))
  expect(stored.has(KEY)).toBe(false)
})

it.each([
  ['{', null],
  ['["a"]', null],
  ['{"activity":"a"}', null],
  ['{"activity":[]}', null],
  ['{"activity":[7,null,{"id":"a"},"a"]}', ['a']],
])('reads %s as %j', (text, ids) => {
  stored.set(KEY, text)
  expect(readKeptIds('activity')).toEqual(ids)
})

it('puts whoever has no place yet after the others, in their own order', () => {
  expect(idsOf(inOrderOf(['gone', 'c', 'a', 'c'], clients('a b c d')))).toBe('a c b d')
})

it.each([
  ['', 'a b c d e'],
  ['d b', 'a d c b e'],
  ['a b c d e', 'e d c b a'],
])('sorts those who are known ("%s"), and leaves the others their places', (known, order) => {
  const isKnown = (id: string) => known.split(' ').includes(id)
  expect(idsOf(sortKnown(clients('e d c b a'), ['a', 'b', 'c', 'd'], isKnown))).toBe(order)
})

it.each([
  ['activity', '', 'new b c a'],
  ['activity', 'a b c', 'new c b a'],
  ['activity', 'a b c new', 'c b a new'],
  ['connected', '', 'new b c a'],
  ['connected', 'a b c', 'new c b a'],
  ['connected', 'a b c new', 'c b a new'],
] as const)('by %s, with times of "%s", an opening has %s', (order, read, expected) => {
  keepIds(order, clients('b c a'))
  // In the order of their names, but for the newcomer, whose time is the oldest.
  const times = new Map(read.split(' ').map((id) => [id, id === 'new' ? '0' : id]))
  const known = {
    recordedAt: times,
    chatAt: new Map(),
    connectedAt: times,
    knows: (by: string, id: string) => (by === 'activity' ? times.has(id) : read !== ''),
  }
  for (const _opening of [1, 2]) {
    const arranged = arrange(clients('a b c new'), order, known)
    expect(idsOf(arranged)).toBe(expected)
    keepIds(order, arranged)
  }
})

it('moves nobody when clients come and go', () => {
  const first = keepPlaces(clients('a b c'), clients('new c a'))
  expect(idsOf(first)).toBe('a b c new')
  expect(first.map(({ isGone }) => isGone === true)).toEqual([false, true, false, false])
  const then = keepPlaces(first, clients('newer a b c new'))
  expect(idsOf(then)).toBe('a b c new newer')
  expect(then.some(({ isGone }) => isGone)).toBe(false)
})
