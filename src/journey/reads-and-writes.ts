import { wasRefused } from '#account/child/errors.ts'

/** A failure is shown at once, offline too, and whoever opens a screen gets a fresh read. */
export const AT_ONCE = {
  staleTime: 0,
  retry: false,
  networkMode: 'always',
  refetchOnReconnect: true,
} as const

/** "unknown": neither the write nor the read after it was answered. */
export type Outcome = 'saved' | 'failed' | 'unknown'

export interface Write {
  send(): Promise<unknown>
  /** Asks the service whether the write has arrived. */
  isDone(): Promise<boolean>
}

export async function outcomeOf({ send, isDone }: Write): Promise<Outcome> {
  try {
    await send()
    return 'saved'
  } catch (error) {
    if (wasRefused(error)) return 'failed'
  }
  return isDone().then(
    (done) => (done ? 'saved' : 'failed'),
    () => 'unknown',
  )
}
