import type { Clock } from '#core/page/clock.ts'

const PATIENCE_MS = 15_000

interface OutcomeSocket {
  isConnected(): boolean
  onStateChange(listener: () => void): () => void
}

/** Waits for news of what the service never answers, but tells everybody once it is done. */
export function createOutcomes(socket: OutcomeSocket, clock: Clock) {
  const waiting = new Set<() => void>()

  return {
    /**
     * Whether the news came within 15 s, counted anew from each connection, for which the event may have
     * waited. `listen` gets the function to call then, and returns how to stop.
     */
    isHeard(listen: (hear: () => void) => () => void): Promise<boolean> {
      return new Promise((resolve) => {
        let timer: unknown = null
        const stop = () => {
          clock.clearTimeout(timer)
          stopListening()
          stopWatching()
          waiting.delete(stop)
        }
        const settle = (isHeard: boolean) => {
          stop()
          resolve(isHeard)
        }
        const waitAnew = () => {
          clock.clearTimeout(timer)
          if (socket.isConnected()) timer = clock.setTimeout(() => settle(false), PATIENCE_MS)
        }
        const stopListening = listen(() => settle(true))
        const stopWatching = socket.onStateChange(waitAnew)
        waiting.add(stop)
        waitAnew()
      })
    },

    /** Whoever waited has signed out: nobody will hear how it ended. */
    forget(): void {
      for (const stop of [...waiting]) stop()
    },
  }
}

export type Outcomes = ReturnType<typeof createOutcomes>
