import { QueryClient, QueryObserver } from '@tanstack/react-query'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { createJourneyClient } from '#account/child/journey-client.ts'
import type { Medication, NewMedication } from '#account/child/records.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { createHttpClient } from '#core/http/http-client.ts'
import { createFakeDevice } from '#core/session/testing/fake-device.ts'
import type { Fault } from '../../../services/ground/faults.ts'
import { createLab } from '../../../services/lab.ts'
import { createFakeClock } from '../../../services/testing/fake-clock.ts'
import { ELHAM } from '../../../services/testing/people.ts'
import { createMedicationRecords } from './medication-records.ts'

const at = (time: string) => ({
  amountPerDose: '1',
  frequency: 'once' as const,
  times: [time],
  timezone: 'Asia/Tehran',
})

/** A family with every screen open on its child's medicines, over a line that can be bad. */
function createWorld() {
  const clock = createFakeClock()
  const lab = createLab({ clock })
  const tab = createFakeDevice(lab.fetch, clock, lab.config.authBaseUrl).openTab()
  const { access_token, refresh_token } = lab.driver.signIn(ELHAM)
  tab.applyLoginSession({ accessToken: access_token, refreshToken: refresh_token })
  const line = { reads: true, writesTakeMs: 0 }
  const send: typeof lab.fetch = (address, init) => {
    if ((init?.method ?? 'GET') === 'GET') {
      return line.reads
        ? lab.fetch(address, init)
        : Promise.reject(new TypeError('Failed to fetch'))
    }
    if (!line.writesTakeMs) return lab.fetch(address, init)
    // Giving up does not call back what is on its way.
    clock.setTimeout(() => lab.fetch(address, { ...init, signal: null }), line.writesTakeMs)
    return new Promise((_, reject) => {
      init?.signal?.addEventListener('abort', () => reject(init.signal?.reason))
    })
  }
  const http = createHttpClient(send, tab, clock)
  const api = createJourneyClient(lab.config.journeyApiBaseUrl, http, clock)
  const cache = new QueryClient({ defaultOptions: { queries: { retry: false } } })
  const child = lab.driver.child(ELHAM)
  const onLate = vi.fn()
  const records = createMedicationRecords(api, cache, child.id, clock, onLate)

  async function settle() {
    while (cache.isFetching()) await clock.advance(1)
  }

  async function open() {
    const [first] = child.medications()
    const list = new QueryObserver(cache, records.reads.list)
    const status = new QueryObserver(cache, records.reads.status)
    const reminder = first && new QueryObserver(cache, records.reads.reminder(first.id))
    for (const screen of [list, status, reminder]) screen?.subscribe(() => {})
    await settle()
    return () => ({
      list: list.getCurrentResult().data,
      status: status.getCurrentResult().data,
      reminder: reminder?.getCurrentResult().data,
    })
  }

  return { clock, lab, line, api, cache, child, records, onLate, settle, open }
}

let world: ReturnType<typeof createWorld>
type Shown = Awaited<ReturnType<typeof world.open>>

beforeEach(() => {
  world = createWorld()
})

afterEach(() => {
  expect(world.lab.complaints).toEqual([])
  world.cache.clear()
  world.lab.close()
})

const zinc = () => world.child.medication('Zinc') as Medication
const iron = (changes?: Partial<NewMedication>): NewMedication => ({
  name: 'Iron',
  startedAt: new Date(world.clock.now()).toISOString(),
  schedule: at('09:00'),
  ...changes,
})

function takeZinc() {
  world.child.addMedication({ name: 'Zinc', strength: '5 mg', schedule: at('08:00') })
}

async function remindOfZinc() {
  takeZinc()
  await world.api.setReminder(zinc().id, true)
}

/** Whatever is shown without a doubt is what the service holds. */
function expectNoContradiction(shown: Shown) {
  const { list, status, reminder } = shown()
  const stored = world.child.medications()
  // The reminder has a read of its own, and no screen looks at this summary of it.
  const drawn = ({ reminder: _, ...rest }: { reminder: unknown }) => rest
  expect(list).toBeDefined()
  if (!list?.inDoubt) expect(list?.rows).toHaveLength(stored.length)
  for (const [place, row] of list?.rows.entries() ?? []) {
    if (!row.inDoubt) expect(drawn(stored[place] ?? row)).toMatchObject(drawn(row))
  }
  if (!status?.inDoubt) expect(status).toEqual(world.child.medicationStatus())
  if (reminder && !reminder.inDoubt) {
    const { enabled, followingSupersededSchedule, pending } = world.child.reminder('Zinc')
    expect(reminder).toMatchObject({ enabled, followingSupersededSchedule, pending })
  }
}

interface Write {
  name: string
  call: Pick<Fault, 'method' | 'path'>
  prepare(): unknown
  /** Opens the screen; the result presses its button. */
  begin(): () => Promise<string | { outcome: string }>
  /** How often the service has recorded it. */
  recorded(): number | boolean
}

const stateWrite = (verb: 'pause' | 'resume' | 'stop', state: string): Write => ({
  name: verb,
  call: { path: `:${verb}` },
  async prepare() {
    await remindOfZinc()
    if (verb === 'resume') world.child.setMedicationState('Zinc', 'pause')
  },
  begin: () => () => world.records.setState(zinc().id, verb),
  recorded: () => zinc().state === state,
})

const reminderWrite = (enabled: boolean): Write => ({
  name: `reminder ${enabled ? 'on' : 'off'}`,
  call: { method: 'PUT', path: '/reminder' },
  prepare: enabled ? takeZinc : remindOfZinc,
  begin: () => () => world.records.setReminder(zinc().id, enabled),
  recorded: () => world.child.reminder('Zinc').enabled === enabled,
})

const declaration = (takesNone: boolean): Write => ({
  name: takesNone ? 'declaring none' : 'taking that back',
  call: { path: /-none$/ },
  prepare: () => takesNone || world.api.declareNoMedication(world.child.id),
  begin: () => () => world.records.setTakesNone(takesNone),
  recorded: () => (world.child.medicationStatus().takesMedication === false) === takesNone,
})

const WRITES: Write[] = [
  {
    name: 'create',
    call: { method: 'POST', path: '/medications' },
    prepare: () => world.api.declareNoMedication(world.child.id),
    begin() {
      const add = world.records.startAdding()
      return () => add(iron())
    },
    recorded: () => world.child.medications().length,
  },
  {
    name: 'correct',
    call: { method: 'PATCH', path: /./ },
    prepare: takeZinc,
    begin() {
      const edit = world.records.startEditing(zinc())
      return () => edit({ name: 'Zinc', strength: ' ', note: 'With food' }, null)
    },
    recorded: () => zinc().strength === null && zinc().note === 'With food',
  },
  ...['21:00', '08:00'].map(
    (time): Write => ({
      name: `schedule from 08:00 to ${time}`,
      call: { path: '/schedule' },
      prepare: remindOfZinc,
      begin() {
        const edit = world.records.startEditing(zinc())
        return () => edit({ note: '' }, at(time))
      },
      recorded: () => zinc().supersededSchedules.length,
    }),
  ),
  reminderWrite(true),
  reminderWrite(false),
  {
    name: 'adopt',
    call: { path: ':adopt-schedule' },
    async prepare() {
      await remindOfZinc()
      world.child.setSchedule('Zinc', at('21:00'))
    },
    begin: () => () => world.records.adoptSchedule(zinc().id),
    recorded: () => world.child.reminder('Zinc').following?.times[0] === '21:00',
  },
  stateWrite('pause', 'paused'),
  stateWrite('resume', 'active'),
  stateWrite('stop', 'stopped'),
  declaration(true),
  declaration(false),
]

describe.each(WRITES)('$name', ({ call, prepare, begin, recorded }) => {
  it.each<[string, Partial<Fault> | null, boolean, string, number]>([
    ['answered', null, true, 'saved', 1],
    ['answered, and no read after it', null, false, 'saved', 1],
    ['refused', { answer: { status: 403 } }, false, 'failed', 0],
    ['the answer lost', { lose: 'answer' }, true, 'saved', 1],
    ['the request lost', { lose: 'request' }, true, 'failed', 0],
    ['the answer lost, and no read', { lose: 'answer' }, false, 'unknown', 1],
    ['a proxy giving up, and no read', { answer: { status: 504 } }, false, 'unknown', 0],
  ])('with %s', async (_, fault, reads, outcome, times) => {
    await prepare()
    const shown = await world.open()
    const pressButton = begin()
    async function press() {
      const result = await pressButton()
      expectNoContradiction(shown)
      await world.settle()
      expectNoContradiction(shown)
      return typeof result === 'string' ? result : result.outcome
    }

    if (fault) world.lab.driver.fault({ ...call, ...fault })
    world.line.reads = reads
    const careSheet = queryKeys.journey.factsheet(world.child.id)
    world.cache.setQueryData(careSheet, 'of before')
    expect(await press()).toBe(outcome)
    expect(world.cache.getQueryData(careSheet)).toBeUndefined()
    expect(Number(recorded())).toBe(times)

    world.line.reads = true
    await world.clock.advance(5000)
    if (outcome !== 'saved') expect(await press()).toBe('saved')
    expect(Number(recorded())).toBe(1)
    expect(JSON.stringify(shown())).not.toContain('inDoubt')
  })

  it('arriving only after the check that followed its time-out', async () => {
    await prepare()
    const shown = await world.open()
    const pressButton = begin()
    world.line.writesTakeMs = 45_000
    const pressed = pressButton()
    await world.clock.advance(44_000)
    expect(await pressed).toBeOneOf(['failed', { outcome: 'failed' }])
    expect(world.onLate).not.toHaveBeenCalled()

    await world.clock.advance(10_000)
    expectNoContradiction(shown)
    expect(world.onLate).toHaveBeenCalledOnce()
    world.line.writesTakeMs = 0
    await pressButton()
    expect(Number(recorded())).toBe(1)
  })
})

it('sends no second medicine while it cannot look for the first, and says when that one differs', async () => {
  await world.open()
  const add = world.records.startAdding()
  world.lab.driver.fault({ method: 'POST', path: '/medications', lose: 'answer' })
  world.line.reads = false
  await add(iron())
  expect(await add(iron())).toEqual({ outcome: 'unknown' })

  world.line.reads = true
  const added = await add(iron({ name: 'Iron drops', schedule: at('10:00') }))
  expect(added).toEqual({ outcome: 'saved', name: 'Iron', isEarlier: true })
  expect(world.child.medications()).toHaveLength(1)
})

it('does not take an older medicine of the same name for the new one', async () => {
  world.child.addMedication({ name: 'Iron' })
  await world.clock.advance(5000)
  world.lab.driver.fault({ method: 'POST', path: '/medications', lose: 'request' })
  expect(await world.records.startAdding()(iron())).toEqual({ outcome: 'failed' })
})

it('takes back a correction that had arrived unseen, and leaves that of somebody else', async () => {
  takeZinc()
  const edit = world.records.startEditing(zinc())
  world.lab.driver.fault({ method: 'PATCH', path: /./, lose: 'answer' })
  world.line.reads = false
  await edit({ strength: '50 mg', note: '' }, null)
  await world.api.patchMedication(zinc().id, { note: 'With food' })

  world.line.reads = true
  await edit({ strength: '5 mg', note: '' }, null)
  expect(zinc()).toMatchObject({ strength: '5 mg', note: 'With food' })
})

it('changes a note without a new dose, and keeps a new dose whose note is refused', async () => {
  takeZinc()
  const save = (note: string, time: string) =>
    world.records.startEditing(zinc())({ note }, at(time))
  expect(await save('With food', '08:00')).toEqual({ outcome: 'saved', kind: 'details' })
  expect(zinc()).toMatchObject({ note: 'With food', supersededSchedules: [] })

  world.lab.driver.fault({ method: 'PATCH', path: /./, answer: { status: 400 } })
  expect(await save('', '21:00')).toEqual({ outcome: 'saved', kind: 'schedule', note: 'failed' })
  expect(zinc()).toMatchObject({ note: 'With food', currentSchedule: at('21:00') })
})

it.each([
  ['its answer was lost', { lose: 'answer' }, '08:00'],
  ['somebody else has changed the dose since', { lose: 'request' }, '21:00'],
] as const)('records no dose with the second try of a note, when %s', async (_, fault, time) => {
  takeZinc()
  const edit = world.records.startEditing(zinc())
  world.lab.driver.fault({ method: 'PATCH', path: /./, ...fault })
  world.line.reads = false
  await edit({ note: 'With food' }, at('08:00'))
  if (time !== '08:00') world.child.setSchedule('Zinc', at(time))
  const { currentSchedule } = zinc()

  world.line.reads = true
  expect(await edit({ note: 'With food' }, at('08:00'))).toEqual({
    outcome: 'saved',
    kind: 'details',
  })
  expect(zinc()).toMatchObject({ note: 'With food', currentSchedule })
})

it('takes back a dose that had arrived unseen', async () => {
  takeZinc()
  const edit = world.records.startEditing(zinc())
  world.lab.driver.fault({ path: '/schedule', lose: 'answer' })
  world.line.reads = false
  await edit({ note: 'With food' }, at('21:00'))

  world.line.reads = true
  await edit({ note: 'With food' }, at('08:00'))
  expect(zinc()).toMatchObject({ note: 'With food', currentSchedule: at('08:00') })
})

it('shows the times of somebody else together with the reminder that they left behind', async () => {
  await remindOfZinc()
  const shown = await world.open()
  const edit = world.records.startEditing(zinc())
  world.child.setSchedule('Zinc', at('21:00'))
  await edit({ note: 'With food' }, null)
  await world.settle()
  expectNoContradiction(shown)
})

it('does not open with a reminder of before, which somebody else may have switched off', async () => {
  await remindOfZinc()
  const read = world.records.reads.reminder(zinc().id)
  const close = new QueryObserver(world.cache, read).subscribe(() => {})
  await world.settle()
  close()
  await vi.waitFor(() => {
    expect(new QueryObserver(world.cache, read).getCurrentResult().data).toBeUndefined()
  })
})

it('lets no read from before a write bring the old state back', async () => {
  await remindOfZinc()
  const shown = await world.open()
  world.lab.driver.fault({ method: 'GET', path: '/reminder', delay: 1000 })
  void world.cache.invalidateQueries()
  await world.clock.advance(10)
  world.line.reads = false
  await world.records.setReminder(zinc().id, false)
  await world.clock.advance(1000)
  expect(shown().reminder?.enabled).toBe(false)
})

it('puts nothing into a cache that a sign-out has emptied', async () => {
  await world.open()
  world.lab.driver.fault({ path: ':declare-none', delay: 1000 })
  const declared = world.records.setTakesNone(true)
  world.cache.clear()
  await world.clock.advance(1000)
  expect(await declared).toBe('saved')
  expect(world.cache.getQueryCache().getAll()).toEqual([])
})
