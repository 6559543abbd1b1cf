import type { StoreApi } from 'zustand'
import { holdPage } from './hold-page.ts'

/** For drafts that outlast their screen: holds the page whenever the store has something to lose. */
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
