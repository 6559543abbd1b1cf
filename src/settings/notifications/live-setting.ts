import type { QueryClient, QueryKey } from '@tanstack/react-query'
import { createStore } from 'zustand'
import { holdPage } from '#core/page/hold-page.ts'

export interface LiveSettingParts<Value, Change> {
  cache: QueryClient
  queryKey: QueryKey
  read(): Promise<Value | null>
  /** Answers what the service holds afterwards. */
  save(change: Change): Promise<Value>
  /** A save has failed while no screen shows this setting. */
  onUnseenFailure(): void
}

interface LiveSettingState<Change> {
  /** All that was changed and is not known to be saved. Screens draw it over the read. */
  unsaved: Change | null
  isSaving: boolean
  hasFailed: boolean
}

const SAVED = { unsaved: null, isSaving: false, hasFailed: false }

/**
 * A setting that shows a change at once and saves it behind. One write travels at a time, so that
 * the service can't hear them out of order, and the next one carries all that changed meanwhile.
 * It outlives its sheet: closing that must not lose the last change.
 */
export function createLiveSetting<Value extends object, Change extends Partial<Value>>(
  parts: LiveSettingParts<Value, Change>,
) {
  const { cache, queryKey } = parts
  const store = createStore<LiveSettingState<Change>>(() => SAVED)
  let epoch = 0
  let watchers = 0

  function keep(value: Value | null): void {
    // A read that left earlier would bring the old value back.
    void cache.cancelQueries({ queryKey })
    cache.setQueryData(queryKey, value)
  }

  async function flush(): Promise<void> {
    const { unsaved: sent, isSaving } = store.getState()
    if (!sent || isSaving) return
    const started = ++epoch
    store.setState({ isSaving: true })
    const release = holdPage()
    const answer = await parts.save(sent).catch(() => null)
    release()
    if (started !== epoch) return
    if (answer) keep(answer)
    if (store.getState().unsaved !== sent) {
      store.setState({ isSaving: false })
      return flush()
    }
    if (answer) return store.setState(SAVED)
    store.setState({ isSaving: false, hasFailed: true })
    return verify(sent, started)
  }

  /** Reads whether a failed save has arrived all the same: perhaps only its answer was lost. */
  async function verify(sent: Change, started: number): Promise<void> {
    const held = await parts.read().catch(() => null)
    if (started !== epoch) return
    if (held) keep(held)
    const fields = Object.keys(sent) as (keyof Value)[]
    if (held && fields.every((field) => Object.is(held[field], sent[field]))) store.setState(SAVED)
    else if (watchers === 0 && store.getState().hasFailed) parts.onUnseenFailure()
  }

  return {
    store,
    // Without a network the read would otherwise wait in silence, behind a switch that shows off.
    query: { queryKey, queryFn: parts.read, networkMode: 'always' as const },

    change(change: Change): void {
      store.setState(({ unsaved }) => ({ unsaved: { ...unsaved, ...change } }))
      void flush()
    },

    retry: () => void flush(),

    /** Gives up a change that failed: whoever has seen that and leaves does not want it any more. */
    dismissFailure(): void {
      const { hasFailed, isSaving } = store.getState()
      if (hasFailed && !isSaving) store.setState(SAVED)
    },

    /** A screen shows the setting, until it calls what this returns. */
    watch(): () => void {
      watchers++
      return () => {
        watchers--
      }
    },

    /** Nothing more is sent, and no answer is kept. */
    reset(): void {
      epoch++
      store.setState(SAVED)
    },
  }
}

export type LiveSetting<Value extends object, Change extends Partial<Value>> = ReturnType<
  typeof createLiveSetting<Value, Change>
>
