/*
 * Checks the assistant's thread list against one shared set of invented clients, connections and
 * threads. `LIST` is built once from them, and the tests then look at its order, at how a shown
 * list takes in a newer answer, at searching, and at what a key in an address stands for. None of
 * the functions under test changes `LIST`, so the tests don't depend on their order.
 */
import { expect, test } from 'vitest'
import { type CareConnection, DEFAULT_CARE_ACCESS } from '../api/records.ts'
import {
  type AssistantThreadEntry,
  buildAssistantThreadList,
  filterAssistantThreadList,
  keepThreadPlaces,
  resolveAssistantThreadKey,
} from './threads.ts'

/**
 * The default fills in only for `undefined`, so an explicit null stays and makes a client without
 * a reference.
 */
const client = (id: string, displayName: string, subjectRef: string | null = `journey:${id}`) => ({
  id,
  displayName,
  subjectRef,
  ageMonths: null,
})
/**
 * A null child stays null and so makes a general thread. The day must be a single digit, as it is
 * pasted after a zero.
 */
const thread = (child: string | null, day: number, preview = '', unread = 0) => ({
  conversationRef: `c${day}`,
  clientRef: child && `journey:${child}`,
  lastMessage: { preview },
  lastActivityAt: `2026-03-0${day}`,
  unread,
})
const ended = (child: string, name: string | null, day: number): CareConnection => ({
  id: `${child}${day}`,
  kind: 'invite',
  status: 'ended',
  childRef: `journey:${child}`,
  childDisplayName: name,
  access: DEFAULT_CARE_ACCESS,
  startedAt: '2026-01-01',
  endedAt: `2026-03-0${day}`,
  endReason: null,
  practitioner: null,
})
const idsOf = (entries: AssistantThreadEntry[]) => entries.map(({ id }) => id)

const CLIENTS = [
  client('tara', 'ترانه'),
  client('kian', 'کیان'),
  client('parsa', 'پارسا', null),
  client('nika', 'نیکا'),
]
/**
 * Nika is a current client too, Raha has ended twice, and Sam's connection is active in spite of
 * its end date.
 */
const CONNECTIONS = [
  ended('nika', 'نیکا', 9),
  ended('raha', 'رها', 1),
  ended('raha', 'رها', 6),
  ended('nameless', null, 8),
  { ...ended('sam', 'سام', 9), status: 'active' as const },
]
/**
 * Kian's older thread stands first on purpose, and the stranger's thread belongs to nobody in the
 * other two lists.
 */
const LIST = buildAssistantThreadList(
  [
    thread(null, 1, 'older'),
    thread(null, 3, 'Look here.\nOPEN-PAGE support\nACT-A1B2C3\nOPEN-CLIENT journey:ni'),
    thread('kian', 2, 'first', 4),
    thread('kian', 9, 'second'),
    thread('nika', 5),
    thread('nameless', 4),
    thread('stranger', 7),
  ],
  CLIENTS,
  CONNECTIONS,
)

test('the newest general thread is shown, without any marker', () => {
  expect(LIST.general).toMatchObject({ id: 'general', preview: 'Look here.', at: '2026-03-03' })
  expect(buildAssistantThreadList([], [], []).general).toMatchObject({ at: null, unread: 0 })
})

// Nika (day 5) precedes Kian, whose first thread in the input (day 2) counts rather than the one
// of day 9.
test('clients stand by their last word, and those without a thread in Persian order', () => {
  expect(idsOf(LIST.active)).toEqual(['nika', 'kian', 'parsa', 'tara'])
  expect(LIST.active[1]).toMatchObject({ preview: 'first', unread: 4 })
  expect(LIST.active[2], 'not the general thread').toMatchObject({ preview: '', at: null })
})

// Raha has no thread, so the later end (day 6) counts; Nameless has one of day 4, which outweighs
// the end on day 8.
test('a former client stands once, by their thread or else by the end of the access', () => {
  expect(LIST.ended.map(({ id, at }) => [id, at])).toEqual([
    ['journey:raha', '2026-03-06'],
    ['journey:nameless', '2026-03-04'],
  ])
})

// Nika's row stays on top although her access has ended, and its id changes from the profile to
// the child's reference. Tara has an ended connection but is still a client.
test('nobody moves in a list on screen when words are written, and clients come and go', () => {
  const newest = buildAssistantThreadList(
    [thread('kian', 9, 'newer')],
    [client('new', 'آوا'), ...CLIENTS.filter(({ id }) => id !== 'nika')],
    [...CONNECTIONS, ended('tara', 'ترانه', 8)],
  )
  const { active, ended: former } = keepThreadPlaces(LIST, newest)
  expect(idsOf(active)).toEqual(['journey:nika', 'kian', 'parsa', 'tara', 'new'])
  expect(active).toMatchObject([{ ended: true }, { preview: 'newer' }, {}, {}, {}])
  expect(idsOf(former)).toEqual(['journey:raha', 'journey:nameless'])
})

// The first query spells the name with Arabic letters, the client's name with Persian ones.
test.each([
  ['كيان', ['kian']],
  ['رها', ['journey:raha']],
  ['x', []],
  [' ', ['nika', 'kian', 'parsa', 'tara', 'journey:raha', 'journey:nameless']],
])('a search for "%s" keeps %j, and the general thread', (query, found) => {
  const { general, active, ended } = filterAssistantThreadList(LIST, query)
  expect(idsOf([general, ...active, ...ended])).toEqual(['general', ...found])
})

test.each([
  ['general', { clientRef: null, name: null }],
  ['kian', { clientRef: 'journey:kian', profileId: 'kian', ended: false }],
  ['journey:nika', { profileId: 'nika', ended: false }],
  ['parsa', { clientRef: null, name: 'پارسا' }],
  ['journey:raha', { clientRef: 'journey:raha', name: 'رها', profileId: null, ended: true }],
  ['journey:sam', null],
  ['raha', null],
])('the key %s stands for %j', (key, subject) => {
  // The subject may be null, which `toMatchObject` doesn't take as the received value, hence the
  // wrapping object.
  expect({ subject: resolveAssistantThreadKey(key, CLIENTS, CONNECTIONS) }).toMatchObject({
    subject,
  })
})
