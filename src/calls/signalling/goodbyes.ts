import { isFinalStatus, statusOf } from '#core/http/failure.ts'
import { answerWithin } from '#core/page/clock.ts'
import type { CallPage } from './call-page.ts'

/** A request that hangs holds up neither the next try nor the next call for longer. */
const PATIENCE_MS = 5000

interface Goodbye {
  /** Tries again. Once the goodbye is taken back, waits only for a try that is on its way. */
  attempt(): Promise<void> | null
  insist(): Promise<void>
  /** Only the next call needs it now. */
  isLate(): boolean
}

/**
 * What the service must hear for a call to be over on the other side too, where a microphone stays
 * open until then. It is said until the service has answered, or until it is taken back.
 */
export function createGoodbyes({ clock, nextChance }: Pick<CallPage, 'clock' | 'nextChance'>) {
  /** The goodbyes still to say, by what they are about: a call, or the conversation in which one may ring. */
  const unsaid = new Map<string, Goodbye>()

  /** Says a goodbye. Completes with the first try, or when that takes long. */
  async function say(
    about: string,
    request: (isWanted: () => boolean) => Promise<unknown>,
    urgentMs = Infinity,
  ): Promise<void> {
    const lateFrom = clock.now() + urgentMs
    const isLate = () => clock.now() >= lateFrom
    const isWanted = () => unsaid.get(about) === goodbye
    let trying: Promise<void> | null = null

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
    function attempt(): Promise<void> | null {
      if (isWanted()) trying ??= tryForAWhile()
      return trying
    }
    async function insist(): Promise<void> {
      const untilNextChance = nextChance()
      while (isWanted() && !isLate()) {
        await untilNextChance()
        if (isWanted() && !isLate()) await attempt()
      }
    }

    const goodbye = { attempt, insist, isLate }
    unsaid.set(about, goodbye)
    await attempt()
    void insist()
  }

  return {
    say,
    areUnsaid: () => unsaid.size > 0,
    isUnsaid: (about: string) => unsaid.has(about),
    /** Takes a goodbye back; completes when no try is under way. Answers how it is meant again after all. */
    async takeBack(about: string): Promise<() => void> {
      const goodbye = unsaid.get(about)
      unsaid.delete(about)
      await goodbye?.attempt()
      return () => {
        if (!goodbye || unsaid.has(about)) return
        unsaid.set(about, goodbye)
        void goodbye.insist()
      }
    },
    /** Tries the goodbyes again: there is a connection once more, or the next call depends on all of them. */
    async sayAgain(isForNextCall = false): Promise<void> {
      const due = [...unsaid.values()].filter(({ isLate }) => isForNextCall || !isLate())
      await Promise.all(due.map(({ attempt }) => attempt()))
    },
  }
}

export type Goodbyes = ReturnType<typeof createGoodbyes>
