import { beforeEach, expect, test, vi } from 'vitest'
import { createFakeClock } from '../../../services/testing/fake-clock.ts'
import { HttpError } from '../http/http-client.ts'
import { isSameContent } from '../page/same-content.ts'
import { createWrites, type Saved, type Viewer, type Write, type Writes } from './create-writes.ts'

const NO_ANSWER = new HttpError('got no answer')
const REFUSED = new HttpError('refused', { status: 409, data: {} })

let clock: ReturnType<typeof createFakeClock>
let isOffline: boolean
let writes: Writes

/** What the service holds, in the order in which it came. */
let held: string[]
let sent: string[]
let log: string[]

beforeEach(() => {
  clock = createFakeClock()
  isOffline = false
  writes = createWrites({ clock, isOffline: () => isOffline })
  held = []
  sent = []
  log = []
})

const viewer = (name: string): Viewer => ({
  onSaved({ carries, isEarlier, isLate, isWanted }) {
    const how = Object.entries({ isEarlier, isLate, isWanted }).filter(([, is]) => is)
    log.push([name, 'saved', carries, ...how.map(([word]) => word)].join(' '))
  },
  onFailed(_, isUnsure, isShown) {
    log.push([name, isUnsure ? 'unsure' : 'failed', ...(isShown ? [] : ['as toast'])].join(' '))
  },
})

interface Network {
  /** What becomes of the request, which arrives at once unless told otherwise. */
  answer?: () => Promise<unknown>
  arrives?: boolean
}

/** A form that adds its words to a list. */
function one(
  words: string,
  { answer = async () => words, arrives = true }: Network = {},
  second: Write<unknown>['second'] = 'double',
): Write<unknown, number> {
  return {
    carries: words,
    second,
    known: () => held.length,
    send(id) {
      sent.push(`${words} ${id}`)
      if (arrives) held.push(words)
      return answer()
    },
    find: async (before) => held.slice(before).find((other) => other === words) ?? null,
  }
}

const lost = async () => {
  throw NO_ANSWER
}
const phase = () => writes.store.getState().writes.get('list')?.phase

test('a write whose answer was lost is found at once', async () => {
  writes.watch('list', viewer('form'))
  await writes.write('list', one('a', { answer: lost }), viewer('other'))
  expect([log, phase()]).toEqual([['form saved a'], undefined])
})

test('one that arrives late is found by itself, and told once', async () => {
  const form = viewer('form')
  writes.watch('list', form)
  await writes.write('list', one('a', { answer: lost, arrives: false }), form)
  expect([log, phase()]).toEqual([['form unsure'], 'unsure'])
  await clock.advance(9000)
  held.push('a')
  await clock.advance(200_000)
  expect(log).toEqual(['form unsure', 'form saved a isLate isWanted'])
})

test('a setting that is as it was has not been saved, until it turns up after all', async () => {
  const form = viewer('form')
  writes.watch('list', form)
  await writes.write('list', one('a', { answer: lost, arrives: false }, 'nothing'), form)
  held.push('a')
  await clock.advance(3000)
  expect(log).toEqual(['form failed', 'form saved a isLate isWanted'])
})

test('a setting that was given up after no answer does not come back as a failure', async () => {
  const form = viewer('form')
  writes.watch('list', form)
  await writes.write('list', one('a', { answer: lost, arrives: false }, 'nothing'), form)
  writes.discard('list')
  expect(writes.store.getState().writes.get('list')).toMatchObject({
    carries: 'a',
    isGivenUp: true,
  })
  await clock.advance(200_000)
  expect([log, phase()]).toEqual([['form failed'], undefined])
})

test('whoever has left hears at once that a setting was not saved, and not twice', async () => {
  const gone = { ...viewer('gone'), forgetsFailure: () => true }
  await writes.write('list', one('a', { answer: lost, arrives: false }, 'nothing'), gone)
  await clock.advance(200_000)
  expect([log, phase()]).toEqual([['gone failed as toast'], undefined])
})

test('one that never arrives has failed after the last look, and can be sent again', async () => {
  const form = viewer('form')
  writes.watch('list', form)
  await writes.write('list', one('a', { answer: lost, arrives: false }, 'harm'), form)
  await clock.advance(119_000)
  expect(log).toEqual(['form unsure'])
  await clock.advance(2000)
  expect([log[1], phase()]).toEqual(['form failed', 'failed'])
  await writes.write('list', one('a', {}, 'harm'), form)
  expect([sent.length, held]).toEqual([2, ['a']])
})

test('while nobody can read what stands, whoever has left hears it once, and the end later', async () => {
  const write = one('a', { answer: lost })
  let isReadable = false
  const find = write.find
  write.find = async (...known) => (isReadable ? find?.(...known) : lost())
  await writes.write('list', write, viewer('gone'))
  await clock.advance(600_000)
  expect(log).toEqual(['gone unsure as toast'])
  isReadable = true
  await clock.advance(120_000)
  expect(log[1]).toBe('gone saved a isLate')
})

test.each<[Write<unknown>['second'], string, boolean, string[], number]>([
  // Nothing is paid twice, whatever the second press says.
  ['harm', 'a', false, ['form unsure'], 1],
  ['harm', 'b', true, ['form saved a isEarlier isLate isWanted'], 1],
  ['double', 'a', true, ['form saved a isLate isWanted'], 1],
  ['double', 'b', true, ['form saved a isEarlier isLate isWanted'], 1],
  ['double', 'b', false, ['form saved b isWanted'], 2],
  ['nothing', 'a', true, ['form saved a isLate isWanted'], 1],
  ['nothing', 'b', true, ['form saved b isWanted'], 2],
])('the next press after no answer: %s, "%s", arrived: %s', async (...row) => {
  const [second, words, hasArrived, told, requests] = row
  const form = viewer('form')
  writes.watch('list', form)
  await writes.write('list', one('a', { answer: lost, arrives: false }, second), form)
  if (hasArrived) held.push('a')
  log = []
  await writes.write('list', one(words, {}, second), form)
  expect([log, sent.length]).toEqual([told, requests])
})

test('the same words keep their id, and other words get their own', async () => {
  const press = (words: string) =>
    writes.write('list', one(words, { answer: lost, arrives: false }), viewer('form'))
  await press('a')
  await press('a')
  await press('b')
  const [first, again, other] = sent.map((line) => line.split(' ')[1])
  expect([again === first, other === first]).toEqual([true, false])
})

test.each([
  ['old', ['old']],
  ['the oldest of several', ['old', 'older']],
  ['words from before the last success', ['old', '', 'newer']],
  ['when the newest were given up before', ['new', 'old']],
])('older words that land after newer ones do not stay in their place: %s', async (_, before) => {
  let setting = ''
  let known = 0
  let sends = 0
  const set = (words: string, answer?: () => Promise<unknown>): Write<unknown> => ({
    carries: words,
    second: 'nothing',
    known: () => void known++,
    async send() {
      sends++
      await answer?.()
      setting = words
    },
    find: async () => (setting === words ? words : null),
  })
  for (const words of before)
    await writes.write('list', set(words, words ? lost : undefined), viewer('form'))
  await writes.write('list', set('new'), viewer('form'))
  await clock.advance(4000)
  setting = 'old'
  await clock.advance(30_000)
  expect(setting).toBe('new')
  // What stands by then is known to be this form's own.
  expect([known, sends]).toEqual([before.length + 1, before.length + 2])
})

test.each([
  // The screen may hold something else by then.
  ['are saved', null, 'form saved new', undefined],
  ['are refused', REFUSED, 'form unsure', 'failed'],
  ['get no answer', NO_ANSWER, 'form unsure', 'failed'],
])('what is told when words that are sent again above older ones %s', async (...row) => {
  const [, failure, told, end] = row
  let setting = ''
  const set = (words: string, answers: (unknown | null)[]): Write<unknown> => ({
    carries: words,
    second: 'nothing',
    async send() {
      const answer = answers.shift()
      if (answer) throw answer
      setting = words
    },
    find: async () => (setting === words ? words : null),
  })
  const form = viewer('form')
  writes.watch('list', form)
  await writes.write('list', set('old', [NO_ANSWER]), form)
  await writes.write('list', set('new', [null, failure]), form)
  setting = 'old'
  log = []
  await clock.advance(3000)
  expect(log).toEqual([told])
  await clock.advance(200_000)
  expect([log, setting, phase()]).toEqual([[told], failure ? 'old' : 'new', end])
})

test('a setting that lands late does not repeat what was added after it', async () => {
  const form = viewer('form')
  writes.watch('list', form)
  await writes.write('list', one('set', { answer: lost, arrives: false }, 'nothing'), form)
  await writes.write('list', one('added'), form)
  held.push('set')
  await clock.advance(3000)
  expect(held).toEqual(['added', 'set'])
  expect(log.slice(1)).toEqual([
    'form saved added isWanted',
    'form saved set isEarlier isLate isWanted',
  ])
})

test('what was added and removed again does not return when an older one lands late', async () => {
  const form = viewer('form')
  const add = (...row: Parameters<typeof one>) => ({ ...one(...row), adds: true })
  writes.watch('list', form)
  await writes.write('list', add('old', { answer: lost, arrives: false }, 'nothing'), form)
  await writes.write('list', add('new', {}, 'nothing'), form)
  held = ['old']
  await clock.advance(200_000)
  expect(held).toEqual(['old'])
})

test('of two settings that were given up, the older one is told when it alone arrives', async () => {
  const form = viewer('form')
  writes.watch('list', form)
  for (const words of ['old', 'new']) {
    await writes.write('list', one(words, { answer: lost, arrives: false }, 'nothing'), form)
  }
  writes.discard('list')
  log = []
  held = ['old']
  await clock.advance(200_000)
  expect([log, sent.length]).toEqual([['form saved old isEarlier isLate isWanted'], 2])
})

test('newer words that hold the older ones are sent and told once', async () => {
  let record = {}
  const set = (carries: object, answer?: () => Promise<unknown>): Write<unknown> => ({
    carries,
    second: 'nothing',
    async send() {
      await answer?.()
      sent.push('sent')
      record = { ...record, ...carries }
    },
    find: async () => (isSameContent({ ...record, ...carries }, record) ? record : null),
  })
  const form = viewer('form')
  writes.watch('list', form)
  await writes.write('list', set({ name: 'a' }, lost), form)
  await writes.write('list', set({ name: 'a', note: 'b' }), form)
  await clock.advance(200_000)
  expect([sent.length, log.length]).toEqual([1, 2])
})

test.each([
  ['the repetition of what has arrived', true, ['form saved a isWanted']],
  ['a refusal', false, ['form failed']],
])('a 409 can be %s', async (_, arrives, told) => {
  const form = viewer('form')
  writes.watch('list', form)
  const answer = async () => Promise.reject(REFUSED)
  await writes.write('list', one('a', { answer, arrives }), form)
  expect(log).toEqual(told)
})

test('a refusal is told when nobody can look into it, and taken back once somebody can', async () => {
  const form = viewer('form')
  writes.watch('list', form)
  let isReadable = false
  const write = (arrives: boolean) => {
    const refused = one('a', { answer: async () => Promise.reject(REFUSED), arrives }, 'harm')
    const { find } = refused
    refused.find = async (...known) => (isReadable ? (find?.(...known) ?? null) : lost())
    return refused
  }
  await writes.write('list', write(true), form)
  expect(log).toEqual(['form failed'])
  isReadable = true
  await clock.advance(3000)
  // Whoever has read the refusal has gone on, perhaps in the same screen.
  expect(log[1]).toBe('form saved a isLate')

  isReadable = false
  await writes.write('list', write(false), form)
  isReadable = true
  await clock.advance(3000)
  expect([log.slice(2), phase()]).toEqual([['form failed'], 'failed'])
})

test('a refusal that may never be looked into stays one', async () => {
  const form = viewer('form')
  writes.watch('list', form)
  let failure = NO_ANSWER
  const answer = async () => Promise.reject(REFUSED)
  const find = async () => Promise.reject(failure)
  await writes.write('list', { ...one('a', { answer }), find }, form)
  failure = new HttpError('gone', { status: 404, data: {} })
  await clock.advance(3000)
  expect([log, phase()]).toEqual([['form failed'], 'failed'])
})

test('what may never be read again ends, though nobody can tell how', async () => {
  const form = viewer('form')
  writes.watch('list', form)
  const gone = async () => Promise.reject(new HttpError('gone', { status: 404, data: {} }))
  await writes.write('list', { ...one('a', { answer: lost }, 'harm'), find: gone }, form)
  await clock.advance(200_000)
  expect(log).toEqual(['form unsure'])
  expect(writes.store.getState().writes.get('list')).toMatchObject({
    phase: 'failed',
    isUnsure: true,
    isStill: false,
  })
})

test('offline, and when what stands cannot be read, nothing was sent', async () => {
  const form = viewer('form')
  writes.watch('list', form)
  await writes.write('list', { ...one('a'), known: lost }, form)
  isOffline = true
  await writes.write('list', one('a', { answer: lost, arrives: false }), form)
  expect([log, sent.length]).toEqual([['form failed', 'form failed'], 1])
})

test.each([
  ['it lands late', 'a', true, ['form unsure', 'form saved a isLate isWanted']],
  [
    'it lands late, after other words',
    'b',
    true,
    ['form unsure', 'form saved a isEarlier isLate isWanted'],
  ],
  ['it never lands', 'b', false, ['form unsure', 'form failed']],
])('a press that sends nothing leaves the one before it open: %s', async (...row) => {
  const [, words, lands, told] = row
  const form = viewer('form')
  writes.watch('list', form)
  const { known: _, ...first } = one('a', { answer: lost, arrives: false }, 'nothing')
  await writes.write('list', first, form)
  log = []
  await writes.write('list', { ...one(words, {}, 'nothing'), known: lost }, form)
  expect(sent).toHaveLength(1)
  if (lands) held.push('a')
  await clock.advance(200_000)
  expect([log, phase()]).toEqual([told, lands ? undefined : 'failed'])
})

test('two screens share one write, and the end is told to whoever is there', async () => {
  const list = viewer('list')
  const form = viewer('form')
  writes.watch('list', list)
  const leave = writes.watch('list', form)
  const answered = Promise.withResolvers<string>()
  const first = writes.write('list', one('a', { answer: () => answered.promise }), form)
  await writes.write('list', one('b'), list)
  leave()
  writes.watch('list', viewer('newest'))
  answered.resolve('a')
  await first
  expect([held, log]).toEqual([['a'], ['newest saved a']])
})

test('whoever is told knows whether they still show it', async () => {
  const shown: boolean[] = []
  const form = { ...viewer('form'), onSaved: (saved: Saved) => void shown.push(saved.isShown) }
  await writes.write('list', one('a'), form)
  writes.watch('list', form)
  await writes.write('list', one('b'), viewer('gone'))
  expect(shown).toEqual([false, true])
})

test('what has to agree with what is shown is said after the reading, if that screen still waits', async () => {
  const form = viewer('form')
  const leave = writes.watch('list', form)
  const add = (words: string, refresh: () => void) =>
    writes.write(
      'list',
      { ...one(words), refresh: async () => refresh(), refreshesFirst: true },
      form,
    )
  await add('a', () => log.push('read'))
  await add('b', leave)
  expect(log).toEqual(['read', 'form saved a isWanted', 'form saved b'])
})

test('a failure that nobody saw waits for the next opening, and goes with it', async () => {
  const refused = { answer: async () => Promise.reject(new Error()), arrives: false }
  isOffline = true
  await writes.write('list', one('a', refused), viewer('gone'))
  expect(log).toEqual(['gone failed as toast'])
  const leave = writes.watch('list', viewer('back'))
  expect(writes.store.getState().writes.get('list')?.carries).toBe('a')
  leave()
  expect(phase()).toBeUndefined()
})

test('nothing of one person is sent, looked for or told under the next', async () => {
  const known = Promise.withResolvers<number>()
  const unsent = writes.write('list', { ...one('a'), known: () => known.promise }, viewer('form'))
  await writes.write('other', one('b', { answer: lost, arrives: false }), viewer('form'))
  writes.reset()
  known.resolve(0)
  await unsent
  held.push('b')
  await clock.advance(200_000)
  expect([sent.length, log, writes.store.getState().writes.size]).toEqual([1, [], 0])
})

test('a screen that fails to say so, or to read again, does not keep the write open', async () => {
  const report = vi.spyOn(console, 'error').mockReturnValue()
  const fails = () => JSON.parse('{')
  await writes.write('list', { ...one('a'), refresh: fails }, { ...viewer('form'), onSaved: fails })
  expect([phase(), report.mock.calls.length]).toEqual([undefined, 1])
})

test.each<[Write<unknown>['second'], string]>([
  ['double', 'form unsure'],
  ['nothing', 'form failed'],
])(
  'nobody says that nothing has changed when only the first of two presses lands: %s',
  async (...row) => {
    const [second, told] = row
    const form = viewer('form')
    writes.watch('list', form)
    await writes.write('list', one('a', { answer: lost, arrives: false }, second), form)
    await writes.write('list', one('b', { answer: lost, arrives: false }, second), form)
    held.push('a')
    await clock.advance(200_000)
    expect(log.slice(0, 2)).toEqual([told, told])
    expect(writes.store.getState().writes.get('list')).toMatchObject({
      phase: 'failed',
      isUnsure: true,
    })
  },
)
