import { afterEach, describe, expect, it, vi } from 'vitest'
import type { BranchOverview, ListedProfile, SkillsOverview } from '#skills/api/records.ts'
import { skillsApi } from '#skills/api/skills-api.ts'
import type { GrowthText } from '#skills/growth/sentences.ts'
import type { CareConnection } from '../api/records.ts'
import { clientDetailsOf } from './activity.ts'
import { clientAgeLabel } from './age.ts'
import { listPractitionerClients } from './clients.ts'
import { loadAllClientDetails } from './details.ts'
import { connectionTimes, formerClients, sortClients } from './order.ts'

vi.mock('#skills/api/skills-api.ts', () => ({
  skillsApi: { listProfiles: vi.fn(), overview: vi.fn(), state: vi.fn(), triageNext: vi.fn() },
}))

const day = (n: number) => `2026-03-0${n}T08:00:00.000Z`
const connection = (id: string, childRef: string, times: Partial<CareConnection>) =>
  ({ id, childRef, endedAt: null, ...times }) as CareConnection

describe('the order of clients', () => {
  // By their code points, "پ" would follow "ت" and "ن".
  const clients = ['نیکا', 'ترانه', 'پارسا', 'بردیا'].map((name) => ({
    id: name,
    displayName: name,
    subjectRef: name === 'بردیا' ? null : `journey:${name}`,
    ageMonths: null,
  }))
  const index = {
    recordedAt: new Map([
      ['نیکا', day(1)],
      ['ترانه', day(3)],
      ['پارسا', day(3)],
    ]),
    chatAt: new Map([
      ['journey:نیکا', day(4)],
      ['journey:پارسا', day(2)],
    ]),
    connectedAt: connectionTimes([
      connection('a', 'journey:ترانه', { startedAt: day(5) }),
      connection('b', 'journey:ترانه', { startedAt: day(1) }),
      connection('c', 'journey:نیکا', { startedAt: day(2) }),
    ]),
  }

  it.each([
    ['name', 'بردیا پارسا ترانه نیکا'],
    ['activity', 'نیکا پارسا ترانه بردیا'],
    ['connected', 'ترانه نیکا بردیا پارسا'],
  ] as const)('by %s', (order, names) => {
    expect(sortClients(clients, order, index).map(({ id }) => id)).toEqual(names.split(' '))
  })
})

it('lists no child of their own, and no name that turns the words beside it around', async () => {
  vi.mocked(skillsApi.listProfiles).mockResolvedValue([
    { displayName: 'Arad', access: { role: 'guardian' } },
    { displayName: '\u2069\u202e Nika', access: { role: 'practitioner' } },
  ] as ListedProfile[])
  expect((await listPractitionerClients()).map(({ displayName }) => displayName)).toEqual(['Nika'])
})

it('lists a former client once, by the last connection, and not one who has come back', () => {
  const ended = [
    connection('undated', 'a', {}),
    connection('first', 'b', { endedAt: day(1) }),
    connection('back', 'c', { endedAt: day(5) }),
    connection('second', 'b', { endedAt: day(3) }),
    connection('other', 'd', { endedAt: day(2) }),
  ]
  const former = formerClients(ended, [{ subjectRef: 'c' }, { subjectRef: null }])
  expect(former.map(({ id }) => id)).toEqual(['second', 'other', 'undated'])
})

it.each([
  [null, null],
  [23, 'ageMonths 23'],
  [24, 'ageYears 2'],
  [35, 'ageYears 2'],
])('words an age of %s months', (months, label) => {
  const t: GrowthText = (key, values) => `${key.split('.').pop()} ${values?.n}`
  expect(clientAgeLabel(t, String, months)).toBe(label)
})

it('keeps the first branch that really waits, and the first of the latest steps', () => {
  const branches = ['motor', 'play', 'unasked'].map(
    (key) => ({ branch: key, title: key, started: key !== 'unasked' }) as BranchOverview,
  )
  const nodes = [null, day(1), day(2), day(2)].map((lastEventAt, place) => ({
    title: `step ${place}`,
    lastEventAt,
  }))
  expect(clientDetailsOf(branches, nodes, new Set(['hidden', 'unasked', 'play', 'motor']))).toEqual(
    {
      openBranch: 'play',
      latest: { title: 'step 2', at: day(2) },
    },
  )
  expect(clientDetailsOf(branches, nodes.slice(0, 1), new Set(['unasked']))).toEqual({
    openBranch: null,
    latest: null,
  })
})

describe('reading the details', () => {
  afterEach(() => vi.useRealTimers())

  /** Every answer takes 100 ms, but for the overview of "slow"; the state of "broken" fails at once. */
  function service() {
    vi.useFakeTimers()
    const seen = { asked: [] as string[], open: 0, most: 0 }
    async function answer<Body>(id: string, body: Body, ms = 100): Promise<Body> {
      seen.asked.push(id)
      seen.most = Math.max(seen.most, ++seen.open)
      await new Promise((resolve) => setTimeout(resolve, ms))
      seen.open--
      return body
    }
    vi.mocked(skillsApi.overview).mockImplementation((id) =>
      answer(id, { branches: [] } as unknown as SkillsOverview, id === 'slow' ? 20_000 : 100),
    )
    vi.mocked(skillsApi.state).mockImplementation((id) =>
      id === 'broken' ? Promise.reject(new Error('500')) : answer(id, { asOf: null, nodes: [] }),
    )
    vi.mocked(skillsApi.triageNext).mockImplementation((id) =>
      answer(id, { question: null, asked: 0, max: 8, done: true, pending: [] }),
    )
    return seen
  }

  function round(ids: string) {
    const clients = ids.split(' ').map((id) => ({ id }))
    const list = { shown: clients, isWanted: true, known: '', read: [] as string[] }
    void loadAllClientDetails([...clients].reverse(), {
      shown: () => list.shown,
      isKnown: (id) => list.known.includes(id),
      isWanted: () => list.isWanted,
      onDetails: (id) => list.read.push(id),
    })
    return list
  }

  it('goes down the list six requests at a time, past a slow client and a broken one', async () => {
    const seen = service()
    const { read } = round('slow broken a b c d e')
    await vi.advanceTimersByTimeAsync(1000)
    expect(read).toEqual(['a', 'b', 'c', 'd', 'e'])
    await vi.runAllTimersAsync()
    expect(read).toEqual(['a', 'b', 'c', 'd', 'e', 'slow'])
    expect(seen.most).toBe(6)
  })

  it('turns to whoever a search has found, and comes back to the others', async () => {
    service()
    const list = round('a b c d e f')
    list.shown = [{ id: 'e' }]
    await vi.runAllTimersAsync()
    expect(list.read).toEqual(['a', 'b', 'c', 'e', 'f', 'd'])
  })

  it('reads the first screen again, and then whoever an earlier round did not come to', async () => {
    service()
    const list = round('a b c d e f g h i j k l m n')
    list.known = 'abcdefghijkl'
    await vi.runAllTimersAsync()
    expect(list.read.join('')).toBe('abcdefghijmnkl')
  })

  it('sends nothing more for a round that is given up, and counts its open requests for the next', async () => {
    const seen = service()
    const first = round('a b c d')
    first.isWanted = false
    const second = round('x y z')
    await vi.runAllTimersAsync()
    expect([...new Set(seen.asked)]).toEqual(['a', 'b', 'x', 'y', 'z'])
    expect([first.read, second.read]).toEqual([[], ['x', 'y', 'z']])
    expect(seen.most).toBe(6)
  })
})
