import { beforeEach, expect, it } from 'vitest'
import type { MessageMatch, SearchReply } from '#realtime/conversations/conversations-client.ts'
import { createFakeClock, type FakeClock } from '../../../../services/testing/fake-clock.ts'
import { createMessageSearch } from './message-search.ts'

interface Question {
  q: string
  beforeSeq: number | undefined
  answer: (serverSeqs: number[], nextBeforeSeq?: number) => void
  fail: () => void
}

let clock: FakeClock
let asked: Question[]
let search: ReturnType<typeof createMessageSearch>

beforeEach(() => {
  clock = createFakeClock()
  asked = []
  const ask = (q: string, beforeSeq?: number) =>
    new Promise<SearchReply>((resolve, reject) => {
      asked.push({
        q,
        beforeSeq,
        answer: (serverSeqs, nextBeforeSeq) =>
          resolve({
            matches: serverSeqs.map((serverSeq) => ({ serverSeq }) as MessageMatch),
            nextBeforeSeq: nextBeforeSeq ?? null,
          }),
        fail: () => reject(new Error('offline')),
      })
    })
  search = createMessageSearch(ask, clock)
})

const state = () => search.useSearch.getState()
const found = () => state().result?.matches.map(({ serverSeq }) => serverSeq)

async function type(query: string): Promise<void> {
  search.type(query)
  await clock.advance(350)
}

it('asks once for a pause in typing, and drops answers to what was typed before', async () => {
  search.type('n')
  await clock.advance(349)
  await type(' ni ')
  await type('nik')
  expect(asked.map(({ q }) => q)).toEqual(['ni', 'nik'])

  asked[0]?.answer([1])
  await clock.settle()
  expect(state()).toMatchObject({ isSearching: true, result: null })
  asked[1]?.answer([2])
  await clock.settle()
  expect(found()).toEqual([2])
  expect(state().isSearching).toBe(false)
})

it('forgets everything with the query, a failure too', async () => {
  await type('ni')
  asked[0]?.fail()
  await clock.settle()
  expect(state()).toMatchObject({ hasFailed: true, result: { matches: [] } })

  search.searchAgain()
  search.type('')
  asked[1]?.answer([1])
  await clock.advance(1000)
  expect(state()).toMatchObject({ hasFailed: false, isSearching: false, result: null })
  search.searchAgain()
  expect(asked).toHaveLength(2)
})

it('adds older matches to those of the same search only', async () => {
  await type('ni')
  asked[0]?.answer([9, 8], 8)
  await clock.settle()
  void search.loadOlder()
  void search.loadOlder()
  expect(asked[1]).toMatchObject({ q: 'ni', beforeSeq: 8 })
  asked[1]?.fail()
  await clock.settle()
  expect(state()).toMatchObject({ hasFailed: false, isLoadingOlder: false })

  void search.loadOlder()
  asked[2]?.answer([7], 7)
  await clock.settle()
  expect(found()).toEqual([9, 8, 7])

  void search.loadOlder()
  await type('nik')
  asked[4]?.answer([5])
  asked[3]?.answer([6])
  await clock.settle()
  expect(found()).toEqual([5])
})
