import { create } from 'zustand'
import { onSignOut } from '../session/on-sign-out.ts'

interface LastTabStore {
  /** Path and query by persona and tab, such as "practitioner:clients". */
  last: ReadonlyMap<string, string>
  remember(persona: string, tab: string, location: string): void
  lastTabLocation(persona: string, tab: string): string | undefined
}

const keyOf = (persona: string, tab: string) => `${persona}:${tab}`

/** Where somebody was in each tab, so that the tab leads back there. */
export const useLastTabStore = create<LastTabStore>()((set, get) => ({
  last: new Map(),
  remember: (persona, tab, location) => {
    if (get().lastTabLocation(persona, tab) === location) return
    set(({ last }) => ({ last: new Map(last).set(keyOf(persona, tab), location) }))
  },
  lastTabLocation: (persona, tab) => get().last.get(keyOf(persona, tab)),
}))

onSignOut('stores', () => useLastTabStore.setState({ last: new Map() }))
