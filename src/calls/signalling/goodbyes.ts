import { isFinalStatus, statusOf } from '#core/http/failure.ts'
import { answerWithin } from '#core/page/clock.ts'
import type { CallPage } from './call-page.ts'

/** A request that hangs holds up neither the next try nor the next call for longer. */
const PATIENCE_MS = 5000

/**
 * What the service must hear for a call to be over on the other side too, where a microphone stays
 * open until then. It is said until the service has answered, or until it is taken back.
 */
export function createGoodbyes({ clock, nextChance }: Pick<CallPage, 'clock' | 'nextChance'>) {
  /** The goodbyes still to say, by what they are about: a call, or the conversation in which one may ring. */
  const unsaid = new Map<string, () => Promise<void> | null>()
  /** Until when each is said without being asked for. Later only the next call needs it. */
  const deadlines = new Map<string, number>()
  const isLate = (about: string) => clock.now() >= (deadlines.get(about) ?? Infinity)

  /** Says a goodbye. Completes with the first try, or when that takes long. */
  async function say(
    about: string,
    request: (isWanted: () => boolean) => Promise<unknown>,
    urgentMs = Infinity,
  ): Promise<void> {
    let trying: Promise<void> | null = null
    const isWanted = () => unsaid.get(about) === attempt

    async function tryOnce(): Promise<void> {
      const isSaid = await request(isWanted).then(
        () => true,
        (failure) => isFinalStatus(statusOf(failure)),
      )
      if (isSaid && isWanted()) unsaid.delete(about)
    }
    async function tryForAWhile(): Promise<void> {
      await answerWithin(clock, PATIENCE_MS, tryOnce())
      trying = null
    }
    /** Tries again. Once the goodbye is taken back, waits only for a try that is on its way. */
    function attempt(): Promise<void> | null {
      if (isWanted()) trying ??= tryForAWhile()
      return trying
    }
    async function insist(): Promise<void> {
      const untilNextChance = nextChance()
      while (isWanted() && !isLate(about)) {
        await untilNextChance()
        if (isWanted() && !isLate(about)) await attempt()
      }
    }

    unsaid.set(about, attempt)
    deadlines.set(about, clock.now() + urgentMs)
    await attempt()
    void insist()
  }

  return {
    say,
    areUnsaid: () => unsaid.size > 0,
    isUnsaid: (about: string) => unsaid.has(about),
    /** Takes a goodbye back; completes when no try is under way. Answers whether there was one. */
    async takeBack(about: string): Promise<boolean> {
      const attempt = unsaid.get(about)
      unsaid.delete(about)
      await attempt?.()
      return attempt !== undefined
    },
    /** Tries the goodbyes again: there is a connection once more, or the next call depends on all of them. */
    async sayAgain(isForNextCall = false): Promise<void> {
      const due = [...unsaid].filter(([about]) => isForNextCall || !isLate(about))
      await Promise.all(due.map(([, attempt]) => attempt()))
    },
  }
}

export type Goodbyes = ReturnType<typeof createGoodbyes>
