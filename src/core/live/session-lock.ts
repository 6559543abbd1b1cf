import { answerWithin, type Clock, systemClock } from '../page/clock.ts'

/** Of all tabs, the one with a live session has it. */
const LOCK = 'quorel-live'
/** How long a new session waits until the service knows that the old one is over. */
const GOODBYE_MS = 3000

/**
 * One live session for all tabs: the newest takes the lock away from any other, which learns so at once,
 * or as soon as it wakes. Beside it a tab holds a second one, whose name says which session it has, until
 * it has said goodbye. Without locks, every tab is alone.
 */
export function createSessionLock(
  locks: Pick<LockManager, 'request' | 'query'> | undefined,
  clock: Clock,
) {
  const thisTab = `${LOCK} ${Math.random()}`
  let count = 0
  let giveBack = () => {}

  /** The second locks of the tab that has the session, unless it is this one. */
  async function othersNotes(): Promise<string[]> {
    const { held = [] } = (await locks?.query().catch(() => null)) ?? {}
    const owner = held.find(({ name }) => name === LOCK)?.clientId
    const notes = held.flatMap(({ name = '', clientId }) =>
      clientId === owner && name.startsWith(`${LOCK} `) ? name : [],
    )
    return notes.some((name) => name.startsWith(thisTab)) ? [] : notes
  }
  const isAbout = (id: string) => (note: string) => id !== '' && note.endsWith(` ${id}`)

  /**
   * Has the session from now on, until the returned function is called. `onLost`: another tab has taken it,
   * perhaps for the same call or room; that tab waits until this is done.
   */
  function take(id: string, onLost: (isForSame: boolean) => unknown): () => void {
    giveBack()
    let isOver = false
    let end = () => {}
    const stay = new Promise<void>((resolve) => {
      end = resolve
    })
    const letGo = () => {
      if (!isOver) end()
      isOver = true
    }
    giveBack = letGo
    locks?.request(`${thisTab} ${++count} ${id}`, () => stay).catch(() => {})
    locks
      ?.request(LOCK, { steal: true }, () => stay)
      .catch(async ({ name }: Error) => {
        if (isOver || name !== 'AbortError') return
        isOver = true
        try {
          await onLost((await othersNotes()).some(isAbout(id)))
        } finally {
          end()
        }
      })
    return letGo
  }

  return {
    take,

    /** Whether another tab has a session, and not the one that is being entered here. */
    async isTaken(enteringId = ''): Promise<boolean> {
      const notes = await othersNotes()
      return notes.length > 0 && !notes.some(isAbout(enteringId))
    },

    /**
     * Has another tab end its session, and waits until the service knows, or has had time to. Answers
     * whether the way is free: somebody may have pressed in yet another tab since.
     */
    async clear(enteringId = ''): Promise<boolean> {
      const notes = await othersNotes()
      if (!locks || notes.length === 0) return true
      const letGo = take(enteringId, () => {})
      const goodbyes = notes.map((note) => locks.request(note, () => {}))
      await answerWithin(clock, GOODBYE_MS, Promise.allSettled(goodbyes))
      const isFree = (await othersNotes()).length === 0
      letGo()
      return isFree
    },
  }
}

export const sessionLock = createSessionLock(globalThis.navigator?.locks, systemClock)
