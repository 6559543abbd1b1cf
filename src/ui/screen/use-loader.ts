import { type DependencyList, useEffect, useMemo, useSyncExternalStore } from 'react'
import { joinRefresh, useRefreshGeneration } from '#core/cache/refresh-everything.ts'
import { useLatest } from '../use-latest.ts'

export type LoadState<Data> =
  | { status: 'loading' }
  /** `stale`: the newest read has failed, and this is what the one before it brought. */
  | { status: 'ready'; data: Data; stale: boolean }
  | { status: 'error'; failure: unknown }

export interface ReloadOptions {
  /** What is shown stays meanwhile, and stays if the read fails. */
  quiet?: boolean
  /** What is shown is known to be wrong: it stays during a quiet read, but not after its failure. */
  outdated?: boolean
}

/** The reads of one screen about one thing. Only the newest counts, and none once it is closed. */
export function createLoader<Data>(
  load: () => Promise<Data>,
  onFailure: (failure: unknown) => void,
) {
  let state: LoadState<Data> = { status: 'loading' }
  let runs = 0
  let isOpen = false
  const listeners = new Set<() => void>()

  function show(next: LoadState<Data>): void {
    state = next
    for (const listener of listeners) listener()
  }

  async function run(outdated = false): Promise<Data> {
    const own = ++runs
    const counts = () => isOpen && own === runs
    try {
      const data = await load()
      if (counts()) show({ status: 'ready', data, stale: false })
      return data
    } catch (failure) {
      if (counts()) {
        show(
          state.status === 'ready' && !outdated
            ? { ...state, stale: true }
            : { status: 'error', failure },
        )
        onFailure(failure)
      }
      throw failure
    }
  }

  async function reload({ quiet, outdated }: ReloadOptions = {}): Promise<void> {
    // A toast's "Undo" outlives its screen, and a write may outlive the session.
    if (!isOpen) return
    if (!quiet) show({ status: 'loading' })
    await joinRefresh(run(outdated)).catch(() => undefined)
  }

  return {
    reload,
    read: () => run(),
    put(data: Data): void {
      runs++
      show({ status: 'ready', data, stale: false })
    },
    /** For when the network is back: nobody should have to press "Try again" for what it took away. */
    async readFailed(): Promise<void> {
      if (state.status === 'error') await reload()
      else if (state.status === 'ready' && state.stale) await reload({ quiet: true })
    },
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

interface LoaderOptions {
  /** Another value says that the same thing has changed: it is read again quietly. */
  version?: unknown
  /** For what a form starts from: once it is there, nothing reads it again unasked. */
  once?: boolean
  onFailure?: (failure: unknown) => void
}

/**
 * Loads what a screen shows outside the read cache, and again with every app-wide refresh.
 *
 * `dependencies` say what is loaded. When one changes the state is "loading" from that very drawing
 * on, or one thing's text would stand over another thing's buttons.
 */
export function useLoader<Data>(
  load: () => Promise<Data>,
  dependencies: DependencyList,
  { version, once = false, onFailure }: LoaderOptions = {},
) {
  const latest = useLatest({ load, onFailure })
  const loader = useMemo(
    () =>
      createLoader(
        () => latest.current.load(),
        (failure) => latest.current.onFailure?.(failure),
      ),
    // biome-ignore lint/correctness/useExhaustiveDependencies: the caller names them.
    dependencies,
  )
  const generation = useRefreshGeneration()
  const refresh = once ? 0 : generation
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new value asks for a new read.
  useEffect(() => loader.open(), [loader, refresh, version])

  useEffect(() => {
    const again = () => {
      if (!once || loader.state().status === 'error') void loader.readFailed()
    }
    addEventListener('online', again)
    return () => removeEventListener('online', again)
  }, [loader, once])

  const current = useLatest(loader)
  const actions = useMemo(
    () => ({
      /** Never fails, and is over when its read is. */
      reload: (options?: ReloadOptions) => current.current.reload(options),
      /** A quiet read for whoever needs the answer itself, or its failure. */
      read: () => current.current.read(),
      /** Shows what a write has answered; a read that is still on its way is older. */
      put: (data: Data) => current.current.put(data),
    }),
    [current],
  )
  return { state: useSyncExternalStore(loader.subscribe, loader.state), ...actions }
}
