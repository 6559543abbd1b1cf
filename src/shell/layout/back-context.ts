import { useEffect, useRef } from 'react'
import { useLocation, useNavigate } from 'react-router'
import {
  type BackNavigationContext,
  type PageLocation,
  registerBackNavigation,
} from '#core/navigation/back-stack.ts'
import { isSecondaryTabRoot, rootTabsFor, upLocationFor } from '#core/navigation/tabs.ts'
import type { Persona } from '#core/persona/model.ts'
import { useLastTabStore } from '#core/shell-state/last-tab-store.ts'
import type { ScreenHeaderRegistry } from '#ui/screen/screen-header.ts'

/** What the hardware back button does; mostly the same as the one in the app bar. */
export function createBackContext(
  persona: Persona,
  headers: Pick<ScreenHeaderRegistry, 'current'>,
  where: () => PageLocation,
  navigate: BackNavigationContext['navigate'],
): BackNavigationContext {
  const tabs = rootTabsFor(persona)
  const up = ({ pathname, search }: PageLocation) => upLocationFor(persona, pathname, search)
  return {
    tabs,
    where,
    up,
    navigate,
    lastLocation: (tab) => useLastTabStore.getState().lastTabLocation(persona, tab),
    screenBack: () => {
      const location = where()
      if (isSecondaryTabRoot(persona, location.pathname, location.search)) {
        return () => navigate(tabs[0].to, { replace: true })
      }
      const onBack = headers.current()?.onBack
      // Practitioners go back through their history, as long as there is any.
      if (onBack || persona === 'practitioner') return onBack
      return () => navigate(up(location), { replace: true })
    },
  }
}

export function useBackContext(persona: Persona, headers: ScreenHeaderRegistry): void {
  const { pathname, search } = useLocation()
  const navigate = useNavigate()
  const where = useRef({ pathname, search })
  useEffect(() => {
    where.current = { pathname, search }
  }, [pathname, search])

  useEffect(() => {
    const go: BackNavigationContext['navigate'] = (target, options) => {
      if (typeof target === 'number') void navigate(target)
      else void navigate(target, options)
    }
    const context = createBackContext(persona, headers, () => where.current, go)
    return registerBackNavigation(context)
  }, [persona, headers, navigate])
}
