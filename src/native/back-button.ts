// The shell only reports a press of its back button. Each press does exactly one thing.

import { askShell } from '#core/config/ask-shell.ts'
import { listenToShell } from '#core/config/listen-to-shell.ts'
import {
  type BackNavigationContext,
  currentBackNavigation,
  focusedTextField,
  historyIndex,
  isOverlayOpen,
  type PageLocation,
  ROOT_BACK_PATHS,
  stepBackFromOverlay,
  topOverlayCloser,
  trimTrailingSlashes,
} from '#core/navigation/back-stack.ts'

export interface BackSnapshot extends PageLocation {
  keyboardOpen: boolean
  overlayOpen: boolean
  /** The first one is home. */
  tabs?: readonly { key: string; to: string }[]
  firstTabLocation?: string | null
}

type BackDecision =
  | { step: 'close-keyboard' | 'close-overlay' | 'screen-back' | 'exit' }
  | { step: 'first-tab'; to: string }

export function decideBackStep(page: BackSnapshot): BackDecision {
  if (page.keyboardOpen) return { step: 'close-keyboard' }
  if (page.overlayOpen) return { step: 'close-overlay' }

  const path = trimTrailingSlashes(page.pathname)
  const hasQuery = page.search !== '' && page.search !== '?'
  const home = page.tabs?.[0]
  const tab = hasQuery ? undefined : page.tabs?.find(({ to }) => to === path)
  if (!home || !tab) return { step: ROOT_BACK_PATHS.includes(path) ? 'exit' : 'screen-back' }
  if (tab.key === home.key) return { step: 'exit' }
  return { step: 'first-tab', to: page.firstTabLocation ?? home.to }
}

function leaveScreen(layout: BackNavigationContext, where: PageLocation): void {
  const ownWayBack = layout.screenBack()
  if (ownWayBack) ownWayBack()
  else if (historyIndex() > 0) layout.navigate(-1)
  else {
    // Nothing lies behind the first page, and a step back from it would leave the app.
    const path = trimTrailingSlashes(where.pathname)
    const tab = layout.tabs.find(({ isActive }) => isActive(path)) ?? layout.tabs[0]
    layout.navigate(layout.up?.(where) ?? tab?.to ?? '/', { replace: true })
  }
}

function handleBackButton(): void {
  const layout = currentBackNavigation()
  const field = focusedTextField(document)
  const { pathname, search } = layout?.where() ?? location
  const home = layout?.tabs[0]
  const decision = decideBackStep({
    pathname,
    search,
    keyboardOpen: field !== null,
    overlayOpen: topOverlayCloser() !== undefined || isOverlayOpen(document),
    tabs: layout?.tabs,
    firstTabLocation: home && layout?.lastLocation(home.key),
  })

  switch (decision.step) {
    case 'close-keyboard':
      field?.blur()
      break
    case 'close-overlay':
      if (stepBackFromOverlay()) break
      document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
      break
    case 'screen-back':
      if (layout) leaveScreen(layout, { pathname, search })
      else history.back()
      break
    case 'first-tab':
      layout?.navigate(decision.to)
      break
    case 'exit':
      void askShell((shell) => shell.minimizeApp())
  }
}

export function installBackButton(): () => void {
  return listenToShell((shell) => shell.addListener('backButton', handleBackButton))
}
