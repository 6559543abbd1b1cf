import { type DependencyList, useCallback, useEffect, useMemo, useSyncExternalStore } from 'react'
import { joinRefresh, useRefreshGeneration } from '#core/cache/refresh-everything.ts'
import { useLatest } from '#ui/use-latest.ts'
import { useAccessLostHandler } from './persona.ts'

export type GrowthLoadState<Data> =
  | { status: 'loading' }
  /** `stale`: the newest read has failed, and this is what the one before it brought. */
  | { status: 'ready'; data: Data; stale: boolean }
  | { status: 'error' }

export interface ReloadOptions {
  /** What is shown stays meanwhile, and stays if the read fails. */
  quiet?: boolean
}

/** The reads of one screen about one thing. Only the newest counts, and none once it is closed. */
export function createGrowthLoader<Data>(
  load: () => Promise<Data>,
  onFailure: (failure: unknown) => void,
) {
  let state: GrowthLoadState<Data> = { status: 'loading' }
  let runs = 0
  let isOpen = false
  const listeners = new Set<() => void>()

  function show(next: GrowthLoadState<Data>): void {
    state = next
    for (const listener of listeners) listener()
  }

  async function run(): Promise<void> {
    const own = ++runs
    try {
      const data = await load()
      if (own === runs) show({ status: 'ready', data, stale: false })
    } catch (failure) {
      if (own !== runs) return
      show(state.status === 'ready' ? { ...state, stale: true } : { status: 'error' })
      onFailure(failure)
    }
  }

  async function reload({ quiet }: ReloadOptions = {}): Promise<void> {
    // A toast's "Undo" outlives its screen, and a write may outlive the session.
    if (!isOpen) return
    if (!quiet) show({ status: 'loading' })
    await joinRefresh(run())
  }

  return {
    reload,
    state: () => state,
    subscribe(listener: () => void): () => void {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    /** Reads, and goes on doing so when asked until the returned function is called. */
    open(): () => void {
      isOpen = true
      void reload({ quiet: true })
      return () => {
        isOpen = false
        runs++
      }
    },
  }
}

/**
 * Loads what a growth screen shows, and again with every app-wide refresh.
 *
 * `dependencies` say what is loaded: a profile, a branch, a step. When one changes the state is
 * "loading" from that very drawing on, or one step's text would stand over another step's buttons.
 * `version` says that the same thing has changed: it is read again quietly.
 */
export function useGrowthLoader<Data>(
  load: () => Promise<Data>,
  dependencies: DependencyList,
  version?: number,
) {
  const latest = useLatest({ load, onFailure: useAccessLostHandler() })
  const loader = useMemo(
    () =>
      createGrowthLoader(
        () => latest.current.load(),
        (failure) => latest.current.onFailure(failure),
      ),
    // biome-ignore lint/correctness/useExhaustiveDependencies: the caller names them.
    dependencies,
  )
  const generation = useRefreshGeneration()
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new number asks for a new read.
  useEffect(() => loader.open(), [loader, generation, version])

  const current = useLatest(loader)
  /** Never fails, and is over when its read is. */
  const reload = useCallback(
    (options?: ReloadOptions) => current.current.reload(options),
    [current],
  )
  return { state: useSyncExternalStore(loader.subscribe, loader.state), reload }
}
