import { withoutTrailingSlashes } from '../config/profile.ts'

/**
 * What is open on top of the page, newest last. The hardware back button, Escape and a press
 * outside all ask for the newest closer, so that one step back closes one thing.
 */
const overlayClosers: { close: () => void; aboveAll: boolean }[] = []

/**
 * An overlay that must stay open for now gives a closer that does nothing. One that lies `aboveAll`
 * stays on top of those that open later.
 */
export function pushOverlayCloser(close: () => void, aboveAll = false): () => void {
  // Several overlays may give the same function: each takes away its own entry.
  const entry = { close, aboveAll }
  overlayClosers.push(entry)
  keepBackButton()
  return () => {
    const index = overlayClosers.indexOf(entry)
    if (index >= 0) overlayClosers.splice(index, 1)
    keepBackButton()
  }
}

export function topOverlayCloser(): (() => void) | undefined {
  const newest = overlayClosers[overlayClosers.length - 1]
  return (overlayClosers.find((entry) => entry.aboveAll) ?? newest)?.close
}

let isStepBack = false

/** Closes the newest overlay for the hardware back button. Tells whether there was one. */
export function stepBackFromOverlay(): boolean {
  const close = topOverlayCloser()
  if (!close) return false
  isStepBack = true
  try {
    close()
  } finally {
    isStepBack = false
  }
  return true
}

let backButton: CloseWatcher | null = null

/**
 * On a tab's first page no step of the history is left to stop: the back button of an Android phone
 * would leave the app, with a sheet open. Newer browsers hand its next press to a page that asks.
 */
function keepBackButton(): void {
  // Elsewhere such browsers hand over Escape, which the overlays hear themselves.
  const isOffered = 'CloseWatcher' in globalThis && /Android/.test(navigator.userAgent)
  if (!isOffered || overlayClosers.length === 0 || historyIndex() > 0) {
    backButton?.destroy()
    backButton = null
  } else if (!backButton) {
    backButton = new CloseWatcher()
    backButton.onclose = () => {
      backButton = null
      stepBackFromOverlay()
      keepBackButton()
    }
  }
}

/**
 * Whether the overlay that is closing was asked to by the hardware back button, and not by a press
 * or Escape. One that stands in the page's address may then leave nothing in the history.
 */
export function isSteppingBack(): boolean {
  return isStepBack
}

let isHistoryStep = false
let isClosedByHistory = false
let isLeaving = false

/** Goes back for a button that names the earlier page it leads to: this step closes no overlay instead. */
export function leaveThroughHistory(step: () => void): void {
  // The history moves, and asks, a moment later.
  isLeaving = true
  step()
}

/**
 * Answers a step through the browser's history, which on most phones is what their back button does.
 * Tells whether it has closed an overlay, so that the page under it has to stay.
 */
export function closeOverlayInsteadOfLeaving(): boolean {
  if (isLeaving) {
    isLeaving = false
    return false
  }
  isHistoryStep = true
  isClosedByHistory = false
  try {
    return stepBackFromOverlay() && !isClosedByHistory
  } finally {
    isHistoryStep = false
  }
}

/** Tells an overlay that stands in the page's address whether a step through the history is closing it. */
export function leaveClosingToHistory(): boolean {
  isClosedByHistory = isHistoryStep
  return isHistoryStep
}

/** Whether any overlay is open, even one that has put no closer on the stack. */
export function isOverlayOpen(page: Document): boolean {
  return (
    page.querySelector('[role="dialog"][data-state="open"], [role="alertdialog"]') !== null ||
    page.body.hasAttribute('data-scroll-locked')
  )
}

/** Where a step back leaves the app. */
export const ROOT_BACK_PATHS: readonly string[] = ['/', '/login', '/account-setup']

export interface PageLocation {
  pathname: string
  search: string
}

/** What the layout on screen knows about going back. */
export interface BackNavigationContext {
  /** The first one is home. */
  tabs: readonly { key: string; to: string; isActive(path: string): boolean }[]
  where(): PageLocation
  /** Where the person was last in a tab. */
  lastLocation(tabKey: string): string | null | undefined
  /** The screen's own way back. */
  screenBack(): (() => void) | null | undefined
  /** The page above, for when there is no history to go back to. */
  up?(location: PageLocation): string | null | undefined
  navigate(target: string | -1, options?: { replace?: boolean }): void
}

let backNavigation: BackNavigationContext | null = null

export function registerBackNavigation(context: BackNavigationContext): () => void {
  backNavigation = context
  return () => {
    // The next layout may have registered before this one went.
    if (backNavigation === context) backNavigation = null
  }
}

export function currentBackNavigation(): BackNavigationContext | null {
  return backNavigation
}

export function trimTrailingSlashes(path: string): string {
  return withoutTrailingSlashes(path) || '/'
}

const INPUTS_WITHOUT_TEXT = [
  'button',
  'checkbox',
  'color',
  'file',
  'hidden',
  'image',
  'radio',
  'range',
  'reset',
  'submit',
]

/** The field that the person types in, and for which a phone shows its keyboard. */
export function focusedTextField(page: Document): HTMLElement | null {
  const focused = page.activeElement
  if (!(focused instanceof HTMLElement)) return null
  const takesText =
    focused.isContentEditable ||
    focused instanceof HTMLTextAreaElement ||
    (focused instanceof HTMLInputElement && !INPUTS_WITHOUT_TEXT.includes(focused.type))
  return takesText ? focused : null
}

/** How many pages of the app lie behind this one; the router keeps count in the history. */
export function historyIndex(): number {
  return (history.state as { idx?: number } | null)?.idx ?? 0
}
