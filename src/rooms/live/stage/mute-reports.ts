import { moment } from './moment.ts'

const NEVER = Number.POSITIVE_INFINITY

/**
 * The roster has one flag for "I switched my microphone off" and "staff muted me". This tells the
 * service the first, one report at a time, and so can recognise the second.
 */
export function createMuteReports(send: (muted: boolean) => Promise<unknown>) {
  let queue = Promise.resolve()
  let count = 0
  /** Rosters from before may still show what this device reported earlier. */
  let trustedFrom = 0
  /** From when the service is known to list the microphone as open. */
  let openFrom = NEVER
  let hasFailed = false

  return {
    /** Never rejects. A report that a newer one overtakes in the queue is not sent. */
    report(muted: boolean): Promise<void> {
      const number = ++count
      trustedFrom = NEVER
      openFrom = NEVER
      hasFailed = false
      queue = queue.then(async () => {
        if (number !== count) return
        // Its answer may be long in coming, and staff must be obeyed meanwhile.
        if (!muted) trustedFrom = moment()
        const isTold = await send(muted).then(
          () => true,
          () => false,
        )
        if (number !== count) return
        hasFailed = !isTold
        if (muted) trustedFrom = moment()
        else if (isTold) openFrom = Math.min(openFrom, moment())
      })
      return queue
    },

    /** What a roster's flag means; "untold" when the last report may not have arrived. */
    judge(muted: boolean, askedAt: number): 'mutedByStaff' | 'untold' | null {
      if (askedAt < trustedFrom) return null
      if (!muted) openFrom = Math.min(openFrom, askedAt)
      else if (askedAt > openFrom) {
        openFrom = NEVER
        hasFailed = false
        return 'mutedByStaff'
      }
      return hasFailed ? 'untold' : null
    },

    /** In the audience the flag means nothing, and what was still to be reported no longer holds. */
    forget(): void {
      count++
      trustedFrom = 0
      openFrom = NEVER
      hasFailed = false
    },
  }
}
