import { wasRefused } from '#core/http/failure.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { checkedWrite } from '#lib/checked-write.ts'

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
  const { kind } = await checkedWrite(
    { isInDoubt: false, isSamePerson: samePersonCheck() },
    send,
    async () => (await isDone()) || null,
    (failure) => !wasRefused(failure),
  )
  return kind === 'unsure' ? 'unknown' : kind
}
