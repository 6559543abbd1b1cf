import type { CallPage } from './call-page.ts'

/** A browser may send an answer twice, and the second report come later than what the service replies. */
const LATE_MS = 3000

/**
 * Tells the answers of this device from those of its owner's others. The service reports each to all of
 * them and names only the person: a device that took its own for another's would leave the call.
 */
export function createOwnAnswers({ client, clock }: Pick<CallPage, 'client' | 'clock'>) {
  const recent = new Set<string>()
  const unreported = new Set<string>()

  return {
    async accept(callId: string): ReturnType<CallPage['client']['acceptCall']> {
      recent.add(callId)
      unreported.add(callId)
      try {
        return await client.acceptCall(callId)
      } finally {
        clock.setTimeout(() => recent.delete(callId), LATE_MS)
      }
    },
    /** Asked once for each report. Of an answer that is recent or still under way, there may be several. */
    isReported: (callId: string) => unreported.delete(callId) || recent.has(callId),
    /** After a gap in the connection: what was reported meanwhile is not repeated. */
    forgetMissed(): void {
      for (const callId of unreported) if (!recent.has(callId)) unreported.delete(callId)
    },
  }
}
