import { beforeEach, describe, expect, test, vi } from 'vitest'
import { createFakeClock } from '../../../services/testing/fake-clock.ts'
import { HttpError } from '../http/http-client.ts'
import { isSameContent } from '../page/same-content.ts'
import { createWrites, type Viewer, type Write, type Writes } from './create-writes.ts'

const NO_ANSWER = new HttpError('got no answer')
const REFUSED = new HttpError('refused', { status: 409, data: {} })
const GONE = new HttpError('gone', { status: 404, data: {} })

let clock: ReturnType<typeof createFakeClock>
let isOffline: boolean
let writes: Writes
/** What the service holds: rows, and the fields of one record. */
let rows: string[]
let record: Record<string, string>
/** Reads get no answer. */
let isSilent: boolean
let sent: string[]
let log: string[]

beforeEach(() => {
  clock = createFakeClock()
  isOffline = false
  isSilent = false
  writes = createWrites({ clock, isOffline: () => isOffline })
  rows = []
  record = { dose: '5 ml' }
  sent = []
  log = []
})

const viewer = (name: string, more?: Partial<Viewer>): Viewer => ({
  onSaved({ carries, isLate, isWanted }) {
    const how = [isLate && 'late', isWanted && 'wanted'].filter(Boolean)
    log.push([name, 'saved', JSON.stringify(carries), ...how].join(' '))
  },
  onTrouble({ why }, isShown) {
    log.push([name, why, ...(isShown ? [] : ['as toast'])].join(' '))
  },
  ...more,
})

type Ending = 'answered' | 'lost' | 'late' | 'refused'

/** What becomes of a request. "late": it arrives only when the test says so. */
async function end(ending: Ending, apply: () => void): Promise<string> {
  if (ending === 'answered' || ending === 'lost') apply()
  if (ending === 'answered') return 'done'
  throw ending === 'refused' ? REFUSED : NO_ANSWER
}

async function read<Data>(data: Data): Promise<Data> {
  if (isSilent) throw NO_ANSWER
  return data
}

const add = (
  words: string,
  ending: Ending = 'answered',
  second: 'double' | 'harm' = 'double',
): Write<string, number, string> => ({
  carries: words,
  second,
  known: async () => (await read(rows)).length,
  send(id) {
    sent.push(`${words} ${id}`)
    return end(ending, () => rows.push(words))
  },
  find: async ({ known, beyond }) =>
    (await read(rows)).slice(known).filter((row) => row === words)[beyond],
})

const set = (fields: typeof record, ending: Ending = 'answered'): Write<string, void, object> => ({
  carries: fields,
  second: 'nothing',
  isRecord: true,
  send(id) {
    sent.push(`${JSON.stringify(fields)} ${id}`)
    return end(ending, () => Object.assign(record, fields))
  },
  find: async ({ words }) => isSameContent({ ...record, ...words }, await read(record)) && 'done',
  async refresh() {
    log.push('read')
  },
})

const press = <Known, Words>(one: Write<string, Known, Words>, form = viewer('form')) =>
  writes.write('it', one, form)
const progress = () => writes.store.getState().writes.get('it')

/** What the form shows beside its words. */
const shown = () => {
  const { phase, carries, trouble, isStill } = progress() ?? {}
  return [phase, carries, trouble?.why, ...(isStill ? ['still'] : [])]
}
const told = () => log.splice(0).filter((line) => line !== 'read')

/** Opens a form that stays open, unless the test closes it. */
function open(more?: Partial<Viewer>) {
  const form = viewer('form', more)
  return { form, close: writes.watch('it', form) }
}

describe('after no answer', () => {
  test('what has arrived is found at once', async () => {
    const { form } = open()
    await press(add('a', 'lost'), form)
    expect([told(), progress()]).toEqual([['form saved "a" late wanted'], undefined])
  })

  test.each(['double', 'harm'] as const)('%s: what arrives late is told once', async (second) => {
    const { form } = open()
    await press(add('a', 'late', second), form)
    expect(shown()).toEqual(['unsure', 'a', 'unsure', ...(second === 'harm' ? ['still'] : [])])
    await clock.advance(9000)
    rows.push('a')
    await clock.advance(600_000)
    expect([told(), sent.length]).toEqual([['form unsure', 'form saved "a" late wanted'], 1])
  })

  test('what has not turned up after two minutes has failed, and nothing is sent again', async () => {
    const { form } = open()
    await press(set({ dose: '3 ml' }, 'late'), form)
    await clock.advance(119_000)
    expect(told()).toEqual(['form unsure'])
    await clock.advance(2000)
    expect([told(), shown()]).toEqual([['form refused'], ['failed', { dose: '3 ml' }, 'refused']])
    await clock.advance(600_000)
    expect([told(), sent.length]).toEqual([[], 1])
  })

  test('a record that is saved as it was offered is looked for too', async () => {
    const { form } = open()
    await press(set({}, 'lost'), form)
    expect(told()).toEqual(['form saved {} late wanted'])
  })

  test('a look that takes long keeps nobody from hearing that nobody can tell', async () => {
    const { form } = open()
    const find = () => new Promise<never>(() => {})
    void press({ ...set({ dose: '3 ml' }, 'late'), find }, form)
    await clock.advance(1000)
    expect(shown()).toEqual(['unsure', { dose: '3 ml' }, undefined])
    await clock.advance(2000)
    expect(told()).toEqual(['form unsure'])
  })

  test('while nothing can be read, whoever has left hears it once, and the end later', async () => {
    isSilent = true
    await press(set({ dose: '3 ml' }, 'lost'))
    await clock.advance(600_000)
    expect(told()).toEqual(['form unsure as toast'])
    isSilent = false
    await clock.advance(120_000)
    expect(told()).toEqual(['form saved {"dose":"3 ml"} late'])
  })

  test.each<[string, Partial<Write<string, number, string>>]>([
    ['without a look', { find: undefined }],
    ['when what stood before could not be read', { known: () => Promise.reject(NO_ANSWER) }],
    ['when the record may not be read any more', { find: () => Promise.reject(GONE) }],
  ])('nobody can tell, and the form is free at once: %s', async (_, changed) => {
    const { form } = open()
    await press({ ...add('a', 'lost'), ...changed }, form)
    expect([told(), shown()]).toEqual([['form unsure'], ['failed', 'a', 'unsure']])
  })
})

describe('what is not sent', () => {
  test.each<[Write<string>['second'], number]>([
    ['nothing', 0],
    ['harm', 0],
    ['double', 1],
  ])('%s, when what stands cannot be read', async (second, requests) => {
    const { form } = open()
    const known = () => Promise.reject(NO_ANSWER)
    await press({ ...add('a'), second, known }, form)
    expect(sent).toHaveLength(requests)
    expect(told()).toEqual([requests ? 'form saved "a" wanted' : 'form refused'])
  })

  test('a double tap', async () => {
    const { form } = open()
    const reading = Promise.withResolvers<void>()
    const one = { ...add('a'), refresh: () => reading.promise }
    void press(one, form)
    await press(one, form)
    await clock.advance(0)
    expect(shown()).toEqual(['reading', 'a', undefined])
    await press(one, form)
    expect([sent.length, told()]).toEqual([1, ['form saved "a" wanted']])
    reading.resolve()
    await clock.advance(0)
    expect(progress()).toBeUndefined()
  })

  test('without a network, it has failed', async () => {
    const { form } = open()
    isOffline = true
    await press(add('a', 'late'), form)
    expect([told(), shown()]).toEqual([['form refused'], ['failed', 'a', 'refused']])
  })
})

test('a setting that is saved keeps its button busy for three seconds at most', async () => {
  void press({ ...set({ dose: '3 ml' }), refresh: () => new Promise(() => {}) })
  await clock.advance(2999)
  expect(shown()).toEqual(['reading', { dose: '3 ml' }, undefined])
  await clock.advance(1)
  expect(progress()).toBeUndefined()
})

describe('the next press after no answer', () => {
  test.each<[string, Write<string>['second'], string, boolean, string[], number]>([
    ['the same words have arrived', 'double', 'a', true, ['form saved "a" wanted'], 1],
    ['other words have arrived', 'double', 'b', true, ['form earlier'], 1],
    ['nothing has arrived', 'double', 'b', false, ['form saved "b" wanted'], 2],
    ['what costs money has arrived', 'harm', 'a', true, ['form saved "a" wanted'], 1],
    ['what costs money may still arrive', 'harm', 'a', false, ['form unsure'], 1],
  ])('%s: %s', async (_, second, words, hasArrived, expected, requests) => {
    const { form } = open()
    const one = { ...add('a', 'late'), second }
    await press(one, form)
    told()
    if (hasArrived) rows.push('a')
    await press({ ...add(words), second }, form)
    expect([told(), sent.length]).toEqual([expected, requests])
  })

  test('the same words have arrived after others were saved', async () => {
    const { form } = open()
    await press(add('a', 'late'), form)
    await press(add('b'), form)
    told()
    rows.push('a')
    await press(add('a'), form)
    expect([told(), sent.length]).toEqual([['form saved "a" wanted'], 2])
  })

  test('what adds a row says so and sends nothing while it cannot look', async () => {
    const { form } = open()
    await press(add('a', 'lost'), form)
    await press(add('a', 'late'), form)
    told()
    isSilent = true
    await press(add('b'), form)
    expect([told(), shown(), sent.length]).toEqual([['form unsure'], ['unsure', 'b', 'unsure'], 2])
    isSilent = false
    rows.push('a')
    await clock.advance(3000)
    // What was pressed last is not there, and goes with the next press.
    expect([told(), shown()]).toEqual([['form earlier'], ['failed', 'b', 'earlier']])
  })

  test('a setting that stands so already counts as saved', async () => {
    const { form } = open()
    await press(set({ dose: '3 ml' }, 'late'), form)
    told()
    await press(set({ dose: '5 ml' }), form)
    expect([told(), sent.length]).toEqual([['form saved {"dose":"5 ml"} wanted'], 1])
  })

  test('the same words keep their id until they are found, and other words have their own', async () => {
    await press(add('a', 'late'))
    await press(add('a', 'late'))
    await press(add('b', 'late'))
    await press(add('a'))
    await press(add('a'))
    const [first, second, other, found, next] = sent.map((line) => line.split(' ')[1])
    expect([second, other, found, next].map((id) => id === first)).toEqual([
      true,
      false,
      true,
      false,
    ])
  })

  test('an id ends after two minutes, also on a phone that has slept', async () => {
    const one = { ...add('a', 'late'), find: undefined }
    await press(one)
    const pressedAt = clock.now()
    clock.now = () => pressedAt + 120_000
    await press(one)
    const [first, second] = sent.map((line) => line.split(' ')[1])
    expect(second).not.toBe(first)
  })
})

describe('an older press that lands after a newer one', () => {
  test('in its place: what was saved is told as replaced, and nothing is sent', async () => {
    const { form } = open()
    await press(set({ dose: '1 ml' }, 'late'), form)
    await press(set({ dose: '1 ml' }), form)
    await press(set({ dose: '2 ml' }), form)
    told()
    await clock.advance(4000)
    record.dose = '1 ml'
    await clock.advance(10_000)
    expect([told(), shown(), record.dose, sent.length]).toEqual([
      ['form replaced'],
      ['failed', { dose: '2 ml' }, 'replaced'],
      '1 ml',
      3,
    ])
    await press(set({ dose: '2 ml' }), form)
    expect([told(), record.dose]).toEqual([['form saved {"dose":"2 ml"} wanted'], '2 ml'])
    record.dose = '1 ml'
    await clock.advance(30_000)
    expect(told()).toEqual(['form replaced'])
    await clock.advance(600_000)
    expect(told()).toEqual([])
  })

  test('whoever has left hears that somebody else has changed it', async () => {
    await press(set({ dose: '1 ml' }, 'late'))
    await press(set({ dose: '3 ml' }))
    told()
    record.dose = '4 ml'
    await clock.advance(3000)
    expect([told(), sent.length, shown()]).toEqual([
      ['form replaced as toast'],
      2,
      ['failed', { dose: '3 ml' }, 'replaced'],
    ])
  })

  test('each field is looked for by itself', async () => {
    const { form } = open()
    await press(set({ dose: '1 ml', note: 'old' }, 'late'), form)
    await press(set({ note: 'new' }), form)
    told()
    record.dose = '1 ml'
    await clock.advance(3000)
    expect(told()).toEqual(['form saved {"dose":"1 ml"} late'])
    record.note = 'old'
    await clock.advance(10_000)
    expect([told(), shown()]).toEqual([['form replaced'], ['failed', { note: 'new' }, 'replaced']])
  })

  test('with a field that the service replaces together with the saved one', async () => {
    const { form } = open()
    const together = { keptAsOne: ['dose', 'note'] }
    await press({ ...set({ dose: '1 ml' }, 'late'), ...together }, form)
    await press({ ...set({ note: 'new' }), ...together }, form)
    told()
    Object.assign(record, { dose: '1 ml', note: 'old' })
    await clock.advance(13_000)
    expect([told(), shown()]).toEqual([
      ['form saved {"dose":"1 ml"} late', 'form replaced'],
      ['failed', { note: 'new' }, 'replaced'],
    ])
  })

  test('also by a newer press that carries the field as it was before', async () => {
    const { form } = open()
    const together = { keptAsOne: ['dose', 'note'] }
    await press({ ...set({ dose: '2 ml' }, 'late'), ...together }, form)
    await press({ ...set({ note: 'new' }, 'late'), ...together }, form)
    await press({ ...set({ note: 'new' }), ...together }, form)
    record.dose = '2 ml'
    await clock.advance(13_000)
    told()
    record.dose = '1 ml'
    await clock.advance(30_000)
    expect([told(), shown()]).toEqual([['form replaced'], ['failed', { dose: '2 ml' }, 'replaced']])
  })

  test('also if another field is saved before it can be told', async () => {
    const { form } = open()
    const refresh = () => new Promise((resolve) => clock.setTimeout(() => resolve(null), 1000))
    await press(set({ dose: '1 ml' }, 'late'), form)
    void press({ ...set({ dose: '2 ml' }), refresh }, form)
    await clock.advance(2000)
    record.dose = '1 ml'
    await clock.advance(1500)
    told()
    await press(set({ note: 'new' }), form)
    await clock.advance(10_000)
    expect(told()).toEqual(['form saved {"note":"new"} wanted', 'form replaced'])
  })

  test('what somebody else changes is no matter of ours once nothing can arrive', async () => {
    await press(set({ dose: '1 ml' }, 'late'))
    await press(set({ dose: '3 ml' }))
    await clock.advance(120_000)
    told()
    record.dose = '4 ml'
    await clock.advance(600_000)
    expect(told()).toEqual([])
  })

  test.each(['b', 'a'])('beside it: both are pointed out, after "%s"', async (words) => {
    const { form } = open()
    await press(add('a', 'late'), form)
    await press(add(words), form)
    told()
    await clock.advance(20_000)
    expect(told()).toEqual([])
    rows.push('a')
    await clock.advance(600_000)
    expect([told(), rows]).toEqual([['form both'], [words, 'a']])
  })

  test('it cannot, where the service takes only one', async () => {
    const { form } = open()
    const rate = (stars: string, ending?: Ending) => ({
      ...add(stars, ending),
      isOnly: true,
      find: async () => rows[0],
    })
    await press(rate('1', 'late'), form)
    await press(rate('5', 'late'), form)
    told()
    rows.push('5')
    await clock.advance(3000)
    // Only one is there, and nobody can read which.
    expect([told(), shown()]).toEqual([['form unsure'], ['failed', '5', 'unsure']])

    rows = []
    await press(rate('4'), form)
    await clock.advance(600_000)
    expect(told()).toEqual(['form saved "4" wanted'])
  })

  test('after a refusal: the form keeps the newer words, which are not sent', async () => {
    const { form } = open()
    await press(set({ dose: '1 ml' }, 'late'), form)
    await press({ ...set({ dose: '2 ml' }, 'refused'), mayBeEcho: () => false }, form)
    expect(told()).toEqual(['form unsure', 'form refused'])
    record.dose = '1 ml'
    await clock.advance(600_000)
    expect([told(), shown()]).toEqual([['form earlier'], ['failed', { dose: '2 ml' }, 'earlier']])
  })

  test('after a refusal that its screen has forgotten', async () => {
    const { form } = open({ forgetsFailure: () => true })
    await press(set({ dose: '1 ml' }, 'late'), form)
    await press({ ...set({ dose: '2 ml' }, 'refused'), mayBeEcho: () => false }, form)
    told()
    record.dose = '1 ml'
    await clock.advance(600_000)
    expect([told(), progress()]).toEqual([['form earlier'], undefined])
  })

  test('when neither has arrived by the end of the newer one', async () => {
    const { form } = open()
    await press(set({ dose: '1 ml' }, 'late'), form)
    await press(set({ dose: '2 ml' }, 'late'), form)
    told()
    record.dose = '1 ml'
    await clock.advance(119_000)
    expect(told()).toEqual([])
    await clock.advance(1000)
    expect([told(), shown()]).toEqual([['form earlier'], ['failed', { dose: '2 ml' }, 'earlier']])
  })
})

test.each<Ending>(['refused', 'lost', 'late'])(
  'what only tidies up, and is %s, is told to nobody',
  async (ending) => {
    const { form } = open()
    await press({ ...set({ dose: '' }, ending), isQuiet: true }, form)
    expect([told(), shown()]).toEqual([[], [undefined, undefined, undefined]])
    await clock.advance(600_000)
    expect(told()).toEqual([])
  },
)

test('words that were typed after no answer are not told as saved', async () => {
  const taken: unknown[] = []
  const { form } = open({
    holds: () => ({ dose: '3 ml', note: 'typed since' }),
    onEarlier: ({ carries }) => taken.push(carries) < 0,
  })
  await press(set({ dose: '3 ml' }, 'late'), form)
  record.dose = '3 ml'
  await clock.advance(3000)
  expect([told(), taken, shown()]).toEqual([
    ['form unsure', 'form earlier'],
    [{ dose: '3 ml' }],
    ['failed', { dose: '3 ml', note: 'typed since' }, 'earlier'],
  ])
})

test('what was given up is not told as saved beside new words', async () => {
  let typed: object | undefined
  const { form } = open({ holds: () => typed })
  await press(set({ dose: '3 ml' }, 'late'), form)
  writes.discard('it')
  typed = { dose: '4 ml' }
  record.dose = '3 ml'
  await clock.advance(3000)
  expect([told(), shown()]).toEqual([
    ['form unsure', 'form earlier'],
    ['failed', { dose: '4 ml' }, 'earlier'],
  ])
})

test('what was given up shows nowhere, and is told if it arrives', async () => {
  const { form } = open()
  for (const dose of ['1 ml', '2 ml']) await press(set({ dose }, 'late'), form)
  writes.discard('it')
  expect(progress()).toBeUndefined()
  told()
  record.dose = '1 ml'
  await clock.advance(600_000)
  expect([told(), progress()]).toEqual([['form saved {"dose":"1 ml"} late'], undefined])
})

test('a look that was on its way does not bring back what was given up', async () => {
  const { form } = open()
  const looked = Promise.withResolvers<null>()
  void press({ ...set({ dose: '1 ml' }, 'late'), find: () => looked.promise }, form)
  await clock.advance(1000)
  writes.discard('it')
  looked.resolve(null)
  await clock.advance(600_000)
  expect([told(), progress()]).toEqual([[], undefined])
})

test('what does harm twice cannot be given up while it may arrive', async () => {
  await press(add('a', 'late', 'harm'))
  writes.discard('it')
  expect(shown()).toEqual(['unsure', 'a', 'unsure', 'still'])
})

test.each([
  ['what stands there was saved', 'lost' as const, false, 'form saved "a" wanted'],
  ['what is not there was refused', 'refused' as const, false, 'form refused'],
  ['what cannot be looked for was refused', 'lost' as const, true, 'form refused'],
])('a refusal may be that of a repetition: %s', async (_, ending, cannotLook, expected) => {
  const { form } = open()
  const one = add('a', ending)
  const send = (id: string) => one.send(id).catch(() => Promise.reject(REFUSED))
  const known = cannotLook ? () => Promise.reject(NO_ANSWER) : one.known
  await press({ ...one, send, known }, form)
  expect(told()).toEqual([expected])
})

test('two screens share one write, and the end is told to whoever is there', async () => {
  writes.watch('it', viewer('list'))
  const { form, close } = open()
  const answered = Promise.withResolvers<string>()
  const first = press({ ...add('a'), send: () => answered.promise }, form)
  await press(add('b'), viewer('list'))
  close()
  writes.watch('it', viewer('newest'))
  answered.resolve('a')
  await first
  expect([sent, told()]).toEqual([[], ['newest saved "a"']])
})

test('a failure that nobody saw waits for the next opening, and goes with it', async () => {
  await press({ ...add('a', 'refused') })
  expect(told()).toEqual(['form refused as toast'])
  const { close } = open()
  expect(shown()).toEqual(['failed', 'a', 'refused'])
  close()
  expect(progress()).toBeUndefined()
})

test('nothing of one person is sent, looked for or told under the next', async () => {
  const known = Promise.withResolvers<number>()
  const unsent = press({ ...add('a'), known: () => known.promise })
  await writes.write('other', add('b', 'late'), viewer('form'))
  writes.reset()
  known.resolve(0)
  await unsent
  rows.push('b')
  await clock.advance(200_000)
  expect([sent.length, told(), writes.store.getState().writes.size]).toEqual([1, [], 0])
})

test.each(['double', 'harm'] as const)(
  '%s: what was under way when the session ended is not sent again by its writer, who still has the words',
  async (second) => {
    const answer = Promise.withResolvers<void>()
    const one = { ...add('a'), second }
    const unheard = press({
      ...one,
      send: (id) => one.send(id).then(() => answer.promise.then(() => id)),
    })
    await clock.settle()
    writes.rest()
    answer.resolve()
    await unheard
    await clock.advance(200_000)
    expect([told(), writes.store.getState().writes.size]).toEqual([[], 0])

    const { form } = open()
    await press(one, form)
    expect([told(), rows]).toEqual([['form saved "a" wanted'], ['a']])
  },
)

test('a screen that fails to say so, or to read again, does not keep the write open', async () => {
  const report = vi.spyOn(console, 'error').mockReturnValue()
  const fails = () => JSON.parse('{')
  await press({ ...add('a'), refresh: fails }, viewer('form', { onSaved: fails }))
  expect([progress(), report.mock.calls.length]).toEqual([undefined, 1])
})
