import type { RoomCallActions } from './devices.ts'
import { moment } from './moment.ts'

interface ShareParts {
  call: RoomCallActions
  isCapturing(): boolean
  /** Tells the service that the one place for a screen is free again. */
  giveBack(): void
}

/** Keeps the capture of one's screen and the service's permission for it together: neither outlasts the other. */
export function createScreenShare({ call, isCapturing, giveBack }: ShareParts) {
  let share: { grantedAt: number; isRunning: boolean } | null = null

  /** Ends the capture without a word to the service. Answers whether there was one. */
  function drop(): boolean {
    const had = share !== null
    share = null
    call.stopScreenShare()
    return had
  }

  /** Answers whether there was one to end. */
  function end(): boolean {
    const had = drop()
    if (had) giveBack()
    return had
  }

  return {
    drop,
    end,
    /** Begins the capture, once the service has agreed. The session itself says why one failed. */
    async capture(): Promise<void> {
      if (share) return
      const started = { grantedAt: moment(), isRunning: false }
      share = started
      await call.startScreenShare().catch(() => {})
      if (share !== started) return
      started.isRunning = isCapturing()
      if (!started.isRunning) end()
    },
    followRoster(sharing: boolean, askedAt: number): void {
      if (share && !sharing && askedAt > share.grantedAt) drop()
    },
    followSession(): void {
      if (share?.isRunning && !isCapturing()) end()
    },
  }
}
