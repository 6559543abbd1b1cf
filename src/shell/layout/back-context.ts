import { useEffect } from 'react'
import { useNavigate } from 'react-router'
import {
  type BackNavigationContext,
  type PageLocation,
  registerBackNavigation,
} from '#core/navigation/back-stack.ts'
import { isSecondaryTabRoot, rootTabsFor, upLocationFor } from '#core/navigation/tabs.ts'
import type { Persona } from '#core/persona/model.ts'
import { useLastTabStore } from '#core/shell-state/last-tab-store.ts'
import type { ScreenHeaderRegistry } from '#ui/screen/screen-header.ts'

/** The way back from a page. A practitioner's is their history, unless the screen has its own. */
export function wayBack(
  persona: Persona,
  { pathname, search }: PageLocation,
  onBack: (() => void) | undefined,
  navigate: (to: string, options: { replace: true }) => unknown,
): (() => void) | undefined {
  if (isSecondaryTabRoot(persona, pathname, search)) {
    return () => void navigate(rootTabsFor(persona)[0].to, { replace: true })
  }
  if (onBack || persona === 'practitioner') return onBack
  return () => void navigate(upLocationFor(persona, pathname, search), { replace: true })
}

/** What the hardware back button does; mostly the same as the one in the app bar. */
export function createBackContext(
  persona: Persona,
  headers: Pick<ScreenHeaderRegistry, 'current'>,
  where: () => PageLocation,
  navigate: BackNavigationContext['navigate'],
): BackNavigationContext {
  return {
    tabs: rootTabsFor(persona),
    where,
    up: ({ pathname, search }) => upLocationFor(persona, pathname, search),
    navigate,
    lastLocation: (tab) => useLastTabStore.getState().lastTabLocation(persona, tab),
    screenBack: () => wayBack(persona, where(), headers.current()?.onBack, navigate),
  }
}

export function useBackContext(persona: Persona, headers: ScreenHeaderRegistry): void {
  const navigate = useNavigate()
  useEffect(() => {
    const go: BackNavigationContext['navigate'] = (target, options) => {
      if (typeof target === 'number') void navigate(target)
      else void navigate(target, options)
    }
    const context = createBackContext(persona, headers, () => location, go)
    return registerBackNavigation(context)
  }, [persona, headers, navigate])
}
