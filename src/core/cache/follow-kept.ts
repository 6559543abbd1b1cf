import { QueryObserver, type QueryObserverOptions } from '@tanstack/react-query'
import type { StoreApi } from 'zustand'
import { useAuthStore } from '../session/page-session.ts'
import { queryClient } from './query-client.ts'

const NONE: ReadonlySet<string> = new Set()

interface Followed<Data> {
  read: QueryObserverOptions<Data>
  /** What the service says of it: at first as it was last read, then after every reading. */
  hear(answer: { data: Data | undefined; error: Error | null }): void
}

/**
 * Reads what kept words belong to for as long as the stores keep them, whichever screen is open: else
 * nobody would hear of its end, and words that no screen shows any more would hold the page for good.
 */
export function followKept<Data>(
  stores: readonly Pick<StoreApi<unknown>, 'subscribe'>[],
  subjects: () => ReadonlySet<string>,
  follow: (subject: string) => Followed<Data> | null,
): void {
  const stops = new Map<string, () => void>()

  function start(subject: string): void {
    const followed = follow(subject)
    if (!followed) return
    const observer = new QueryObserver<Data>(queryClient, {
      ...followed.read,
      // Not for what live events change in the same place.
      notifyOnChangeProps: ['dataUpdatedAt', 'errorUpdatedAt'],
    })
    stops.set(subject, observer.subscribe(followed.hear))
    followed.hear(observer.getCurrentResult())
  }

  function look(): void {
    // The words may wait for their writer to sign in again. Until then nobody can ask the service.
    const kept = useAuthStore.getState().isAuthenticated ? subjects() : NONE
    for (const [subject, stop] of stops) {
      if (kept.has(subject)) continue
      stops.delete(subject)
      stop()
    }
    for (const subject of kept) if (!stops.has(subject)) start(subject)
  }
  for (const store of [useAuthStore, ...stores]) store.subscribe(look)
}
