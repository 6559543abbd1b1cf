/*
 * Reads the photos of one person through the query cache and hands out their state together with
 * the `reload` that gallery writes use to show a result. Photos are sorted before they enter the
 * cache, so readers get them by `orderIndex`.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { journeyApi } from '#account/child/journey-api.ts'
import type { PersonPhoto } from '#account/child/records.ts'
import { AT_ONCE } from '#core/cache/at-once.ts'
import { changeHeld } from '#core/cache/held-reads.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { photosInOrder, type ReloadPhotos } from './gallery-writes.ts'

export interface PhotosState {
  status: 'loading' | 'ready' | 'error'
  /** The last known ones, also while they are read again and after a failure. */
  photos: PersonPhoto[]
  /**
   * Milliseconds of the last successful read or cache update; 0 while there has been none.
   */
  readAt: number
}

export function usePersonPhotos(personId: string): { state: PhotosState; reload: ReloadPhotos } {
  const cache = useQueryClient()
  const queryKey = queryKeys.journey.photos(personId)
  const { data, status, dataUpdatedAt } = useQuery({
    ...AT_ONCE,
    queryKey,
    queryFn: async () => photosInOrder(await journeyApi.photos(personId)),
  })
  return {
    state: {
      status: ({ pending: 'loading', success: 'ready', error: 'error' } as const)[status],
      photos: data ?? [],
      readAt: dataUpdatedAt,
    },
    async reload(change) {
      // The change is put into the held photos first and awaited; invalidating before that could
      // let a new read start from the state without it. The read itself is not awaited.
      await changeHeld(cache, queryKey, change)
      void cache.invalidateQueries({ queryKey })
    },
  }
}
