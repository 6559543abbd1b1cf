import { useEffect } from 'react'
import { useLocation } from 'react-router'
import { activeTabFor, PRACTITIONER_TABS } from '#core/navigation/tabs.ts'
import type { Persona } from '#core/persona/model.ts'
import { useLastTabStore } from '#core/shell-state/last-tab-store.ts'

/** Each tab of a practitioner leads back to where they were in it. */
export function useTabMemory(persona: Persona): void {
  const { pathname, search } = useLocation()
  useEffect(() => {
    if (persona !== 'practitioner') return
    const tab = activeTabFor(PRACTITIONER_TABS, pathname)
    if (tab) useLastTabStore.getState().remember(persona, tab.key, pathname + search)
  }, [persona, pathname, search])
}
