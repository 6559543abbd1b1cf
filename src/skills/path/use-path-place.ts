import { useLayoutEffect, useRef } from 'react'
import { useLocation, useNavigate, useNavigationType } from 'react-router'
import { leaveClosingToHistory } from '#core/navigation/back-stack.ts'
import type { PathHistory } from './navigation.ts'

/** Joins the rules of a page that keeps its screens in the query to the router. */
export function usePathNavigation<Path extends { closeStep(): void }>(
  navigation: (query: URLSearchParams, state: unknown, history: PathHistory) => Path,
  close: () => void,
): Path {
  const { pathname, search, state } = useLocation()
  const navigate = useNavigate()
  const searchOf = (query: Record<string, string>) => `?${new URLSearchParams(query)}`
  // The address changes before the screen does: a second tap in between must not move on again.
  const isShown = () => location.pathname === pathname && location.search === search
  const write = (replace: boolean) => (query: Record<string, string>, next?: unknown) => {
    if (isShown()) void navigate({ search: searchOf(query) }, { replace, state: next })
  }
  const path = navigation(new URLSearchParams(search), state, {
    push: write(false),
    replace: write(true),
    back: () => isShown() && void navigate(-1),
    close: () => isShown() && close(),
  })
  // A step back through the history closes the sheet by itself: another one here would lead too far.
  return { ...path, closeStep: () => leaveClosingToHistory() || path.closeStep() }
}

/**
 * The layout takes all screens of a path for one page, and leaves it scrolled as it is. This begins each
 * at its top, and after a step back where the reader was, once there is enough of the screen for that.
 */
export function useScreenScroll(screen: string) {
  const page = useRef<HTMLDivElement>(null)
  const tops = useRef(new Map<string, number>())
  const shown = useRef(screen)
  const isStepBack = useNavigationType() === 'POP'

  // biome-ignore lint/correctness/useExhaustiveDependencies: a sheet that opens or closes leaves the page where it is.
  useLayoutEffect(() => {
    const content = page.current
    const outlet = content?.closest('main')?.parentElement
    if (!content || !outlet) return undefined
    const wanted = (isStepBack && tops.current.get(screen)) || 0
    const arrival = new ResizeObserver(() => {
      if (content.querySelector('[aria-busy="true"]')) return
      outlet.scrollTop = wanted
      arrival.disconnect()
    })
    if (shown.current !== screen) {
      shown.current = screen
      outlet.scrollTop = 0
      if (wanted > 0) arrival.observe(content)
    }
    const note = () => tops.current.set(screen, outlet.scrollTop)
    note()
    outlet.addEventListener('scroll', note, { passive: true })
    return () => {
      arrival.disconnect()
      outlet.removeEventListener('scroll', note)
    }
  }, [screen])
  return page
}
