import type { StoreApi } from 'zustand'
import { holdPage } from './hold-page.ts'

/** Holds the page whenever a store has something to lose, such as drafts that outlast their screen. */
export function holdPageWhile<State>(
  store: StoreApi<State>,
  isPrecious: (state: State) => boolean,
): void {
  let release: (() => void) | null = null
  store.subscribe((state) => {
    release?.()
    release = isPrecious(state) ? holdPage() : null
  })
}
