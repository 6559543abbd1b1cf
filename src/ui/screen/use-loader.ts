import {
  keepPreviousData,
  type QueryKey,
  type UseQueryOptions,
  useQuery,
} from '@tanstack/react-query'
import { useEffect, useMemo } from 'react'
import { AT_ONCE } from '#core/cache/at-once.ts'
import { useNotNewest } from '../status/NotNewest.tsx'
import { useLatest } from '../use-latest.ts'

export type LoadState<Data> =
  | { status: 'loading' }
  /** `stale`: the newest read has failed, and this is what the one before it brought. */
  | { status: 'ready'; data: Data; stale: boolean }
  | { status: 'error'; failure: unknown }

/** What `useLoader` gives, for whoever draws it. */
export interface Reading<Data> {
  state: LoadState<Data>
  reload?: () => unknown
}

export interface LoaderOptions<Data> {
  /** For what a form starts from: once it is there, nothing reads it again unasked. */
  once?: boolean
  /**
   * What the key before this one brought stays until this one is read, as a function that is always the same
   * may have made it over.
   */
  bridged?: boolean | ((before: Data | undefined) => Data | undefined)
  onFailure?: (failure: unknown) => void
  /** The words for a later read that has failed, if not the common ones; null where it only adds to a screen. */
  notNewest?: string | null
}

/** How a screen's own read goes: anew with every opening, and nothing of it outlasts the screen. */
export const loaderRead = <Data>(
  queryKey: QueryKey,
  load: () => Promise<Data>,
  { once = false, bridged = false }: LoaderOptions<Data> = {},
): UseQueryOptions<Data> => ({
  ...AT_ONCE,
  queryKey,
  queryFn({ signal }) {
    // Asking for the signal ends a read with its last screen: the next opening would else wait for that one,
    // and show what it brings, though it may hang, or be older than a write.
    void signal
    return load()
  },
  gcTime: 0,
  refetchOnWindowFocus: false,
  // Every answer counts as news, also one that says the same: a screen may wait for it.
  structuralSharing: false,
  placeholderData: (bridged === true ? keepPreviousData : bridged || undefined) as
    | typeof keepPreviousData
    | undefined,
  staleTime: ({ state }) => (once && state.data !== undefined ? 'static' : 0),
})

export interface ReadResult<Data> {
  data: Data | undefined
  isError: boolean
  error: unknown
}

export function loadStateOf<Data>({ data, isError, error }: ReadResult<Data>): LoadState<Data> {
  if (data !== undefined) return { status: 'ready', data, stale: isError }
  return isError ? { status: 'error', failure: error } : { status: 'loading' }
}

/**
 * Reads what a screen shows, from the read cache: all that reads the page again reaches it. The key says
 * what is loaded, and `readAgain` and `keepAnswer` find it by that after a write. Where that fails, the page
 * says by itself that what it shows may not be the newest.
 */
export function useLoader<Data>(
  queryKey: QueryKey,
  load: () => Promise<Data>,
  options: LoaderOptions<Data> = {},
) {
  const { data, isError, isRefetchError, error, refetch } = useQuery(
    loaderRead(queryKey, load, options),
  )
  const latest = useLatest(options.onFailure)
  useEffect(() => {
    if (error) latest.current?.(error)
  }, [error, latest])
  // What is read `once` is read again for whoever asks, and they hear of it.
  const { once = false, notNewest } = options
  useNotNewest(isRefetchError && !once && notNewest !== null, notNewest ?? undefined)
  return {
    state: useMemo(() => loadStateOf({ data, isError, error }), [data, isError, error]),
    /** Undefined until it is there. */
    data,
    /** Never fails, and is over when its read is. */
    reload: refetch,
  }
}
