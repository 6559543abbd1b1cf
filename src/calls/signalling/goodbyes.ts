import { isFinalStatus, statusOf } from '#core/http/failure.ts'
import type { CallPage } from './call-page.ts'

/**
 * What the service must hear for a call to be over on the other side too, where a microphone stays
 * open until then. It is said until the service has answered, or until it is taken back.
 */
export function createGoodbyes({ nextChance }: Pick<CallPage, 'nextChance'>) {
  /** By what they are about: a call, or the conversation in which one may ring. */
  const unsaid = new Map<string, () => Promise<void>>()

  /** Completes with the first try. */
  async function say(
    about: string,
    request: (isWanted: () => boolean) => Promise<unknown>,
  ): Promise<void> {
    let trying: Promise<void> | null = null
    const isWanted = () => unsaid.get(about) === attempt

    async function tryOnce(): Promise<void> {
      const isSaid = await request(isWanted).then(
        () => true,
        (failure) => isFinalStatus(statusOf(failure)),
      )
      if (isSaid && isWanted()) unsaid.delete(about)
      trying = null
    }
    function attempt(): Promise<void> {
      trying ??= tryOnce()
      return trying
    }
    async function insist(): Promise<void> {
      const untilNextChance = nextChance()
      while (isWanted()) {
        await untilNextChance()
        if (isWanted()) await attempt()
      }
    }

    unsaid.set(about, attempt)
    await attempt()
    void insist()
  }

  return {
    say,
    takeBack: (about: string) => void unsaid.delete(about),
    /** There is a connection again, or the next call depends on it. */
    async sayAgain(): Promise<void> {
      await Promise.all([...unsaid.values()].map((attempt) => attempt()))
    },
  }
}

export type Goodbyes = ReturnType<typeof createGoodbyes>
