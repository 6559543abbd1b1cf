import type { CallPage } from './call-page.ts'

/**
 * Tells the answers of this device from those of its owner's others. The service reports each to all of
 * them and names only the person: a device that took its own for another's would leave the call.
 */
export function createOwnAnswers({ client }: Pick<CallPage, 'client'>) {
  const underWay = new Set<string>()
  const unreported = new Set<string>()

  return {
    async accept(callId: string): ReturnType<CallPage['client']['acceptCall']> {
      underWay.add(callId)
      unreported.add(callId)
      try {
        return await client.acceptCall(callId)
      } finally {
        underWay.delete(callId)
      }
    },
    /** Asked once for each report. While an answer is under way, every report may be its own. */
    isReported: (callId: string) => unreported.delete(callId) || underWay.has(callId),
    /** After a gap in the connection: what was reported meanwhile is not repeated. */
    forgetMissed(): void {
      for (const callId of unreported) if (!underWay.has(callId)) unreported.delete(callId)
    },
  }
}
