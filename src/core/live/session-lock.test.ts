import { expect, it } from 'vitest'
import { createRandom } from '../../../services/ground/random.ts'
import { createFakeClock, type FakeClock } from '../../../services/testing/fake-clock.ts'
import { createSessionLock } from './session-lock.ts'

const GOODBYE_MS = 3000

interface Held {
  name: string
  clientId: string
  isGranted: boolean
  grant(): void
  break(): void
}

/** The browser's locks, and tabs that sleep and crash. */
function createBrowser(time: FakeClock) {
  const all = new Set<Held>()
  const granted = (name: string) => [...all].some((it) => it.name === name && it.isGranted)
  function drop(lock: Held): void {
    if (!all.delete(lock)) return
    const next = [...all].find((it) => it.name === lock.name)
    if (next && !granted(lock.name)) next.grant()
  }

  return function openTab() {
    const clientId = String(Math.random())
    const missed: (() => void)[] = []
    let state: 'awake' | 'asleep' | 'gone' = 'awake'
    /** What the browser tells the tab. */
    function hear(news: () => void): void {
      if (state === 'asleep') missed.push(news)
      else if (state === 'awake') news()
    }

    function request(
      name: string,
      ...rest: [() => unknown] | [LockOptions, () => unknown]
    ): Promise<void> {
      const work = rest.pop() as () => unknown
      const { steal } = (rest[0] ?? {}) as LockOptions
      return new Promise((resolve, reject) => {
        const lock: Held = {
          ...{ name, clientId, isGranted: false },
          grant() {
            lock.isGranted = true
            hear(async () => {
              await work()
              drop(lock)
              resolve()
            })
          },
          break() {
            all.delete(lock)
            hear(() => reject(new DOMException('Stolen', 'AbortError')))
          },
        }
        if (steal) for (const it of all) if (it.name === name && it.isGranted) it.break()
        const mustWait = granted(name)
        all.add(lock)
        if (!mustWait) lock.grant()
      })
    }
    const query = () =>
      new Promise((resolve) => {
        const held = [...all].filter(({ isGranted }) => isGranted)
        hear(() => resolve({ held, pending: [] }))
      })
    const clock = {
      ...time,
      setTimeout: (run: () => void, delayMs: number) => time.setTimeout(() => hear(run), delayMs),
    }

    const lock = createSessionLock({ request, query } as unknown as LockManager, clock)
    const tab = {
      ...lock,
      session: null as string | null,
      told: [] as string[],
      displaced: [] as string[],
      goodbyeMs: 0,
      presses: 0,
      isAwake: () => state === 'awake',
      /** Somebody accepts a call, or enters a stage. */
      async press(id: string): Promise<void> {
        tab.hangUp()
        const press = ++tab.presses
        if (!(await lock.clear(id)) || press !== tab.presses) return
        tab.session = id
        tab.leave = lock.take(id, async (isForSame) => {
          tab.session = null
          if (isForSame) return void tab.displaced.push(id)
          await new Promise<void>((resolve) => clock.setTimeout(resolve, tab.goodbyeMs))
          tab.told.push(id)
        })
      },
      leave: () => {},
      hangUp(): void {
        tab.leave()
        tab.session = null
      },
      sleep(): void {
        state = 'asleep'
      },
      wake(): void {
        state = 'awake'
        for (const news of missed.splice(0)) news()
      },
      crash(): void {
        state = 'gone'
        for (const it of all) if (it.clientId === clientId) drop(it)
      },
    }
    return tab
  }
}

function openTabs() {
  const time = createFakeClock()
  const openTab = createBrowser(time)
  return { time, openTab, one: openTab(), other: openTab() }
}

it('lets a session begin once the service knows that the one in another tab is over', async () => {
  const { time, one, other } = openTabs()
  one.goodbyeMs = 1000
  void one.press('stage')
  await time.settle()
  expect([await other.isTaken('call'), await other.isTaken('stage')]).toEqual([true, false])
  void other.press('call')
  await time.advance(900)
  expect([one.session, one.told, other.session]).toEqual([null, [], null])
  await time.advance(100)
  expect([one.told, other.session, await other.isTaken('x')]).toEqual([['stage'], 'call', false])
})

it.each([
  ['tells nothing of a call that goes on in the newer tab', 'call', [], ['call']],
  ['tells of one that has ended for another', 'stage', ['call'], []],
])('a tab that slept ends its own session on waking, and %s', async (_, id, told, displaced) => {
  const { time, one, other } = openTabs()
  void one.press('call')
  await time.settle()
  one.sleep()
  void other.press(id)
  await time.advance(GOODBYE_MS - 1)
  expect(other.session).toBeNull()
  await time.advance(1)
  expect(other.session).toBe(id)
  one.wake()
  await time.advance(0)
  expect([one.session, one.told, one.displaced, other.session]).toEqual([null, told, displaced, id])
})

it('a tab that has crashed holds up nobody', async () => {
  const { time, one, other } = openTabs()
  void one.press('call')
  await time.settle()
  one.crash()
  expect(await other.isTaken()).toBe(false)
})

it.each(Array.from({ length: 30 }, (_, index) => index + 1))(
  'only the newest press has a session, whatever the tabs do: seed %i',
  async (seed) => {
    const random = createRandom(seed)
    const below = (end: number) => Number(random.digits(6)) % end
    const { time, openTab, one, other } = openTabs()
    const tabs = [one, other, openTab()]
    let newest: { tab?: (typeof tabs)[number]; id?: string } = {}
    const steps: string[] = []

    for (let step = 0; step < 100; step++) {
      const index = below(tabs.length)
      const tab = tabs[index] ?? one
      const isNewest = newest.tab === tab
      const things: Record<string, () => void> = {
        press() {
          const id = `session-${below(2)}`
          newest = { tab, id }
          tab.goodbyeMs = below(5000)
          void tab.press(id)
        },
        hangUp() {
          if (isNewest && tab.session) newest = {}
          if (tab.session) tab.hangUp()
        },
        sleep: tab.sleep,
      }
      const always: Record<string, () => void> = {
        wake: tab.wake,
        crash() {
          tab.crash()
          tabs[index] = openTab()
          if (isNewest) newest = {}
        },
      }
      const choices = Object.entries(tab.isAwake() ? { ...things, ...always } : always)
      const [name, run] = choices[below(choices.length)] ?? ['', () => {}]
      steps.push(`${name} ${index}`)
      run()
      await time.advance([0, 5, 1000, GOODBYE_MS][below(4)] ?? 0)
      const talking = tabs.filter((it) => it.isAwake() && it.session)
      expect(talking.length, steps.join(', ')).toBeLessThanOrEqual(1)
    }
    for (const tab of tabs) tab.wake()
    await time.advance(GOODBYE_MS)
    // Where the newest has gone, the one before may have come through after all.
    const { tab, id } = newest
    if (tab)
      expect(
        tabs.map((it) => it === tab && it.session),
        steps.join(', '),
      ).toEqual(tabs.map((it) => it === tab && id))
  },
)
