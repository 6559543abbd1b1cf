import { useSyncExternalStore } from 'react'
import { focusedTextField } from '#core/navigation/back-stack.ts'

export interface KeyboardState {
  open: boolean
  /** How much of the page the keyboard covers, in whole pixels. */
  overlap: number
}

/** Smaller changes come from the browser's own bars. */
const KEYBOARD_OPEN_THRESHOLD_PX = 120

const CLOSED: KeyboardState = { open: false, overlap: 0 }

interface Measurement {
  /** Whether a field has the focus for which a keyboard opens. */
  typing: boolean
  /** The tallest that the visible part has been. */
  baseline: number
  viewportHeight: number
  viewportOffsetTop: number
  layoutHeight: number
}

export function deriveKeyboardState(measured: Measurement): KeyboardState {
  const { typing, baseline, viewportHeight, viewportOffsetTop, layoutHeight } = measured
  if (!typing || baseline - viewportHeight < KEYBOARD_OPEN_THRESHOLD_PX) return CLOSED
  const covered = Math.round(layoutHeight - viewportHeight - viewportOffsetTop)
  return { open: true, overlap: Math.max(0, covered) }
}

let state = CLOSED
let baseline = 0
let lastWidth = 0
const listeners = new Set<() => void>()

function measureKeyboard(): void {
  const viewport = window.visualViewport
  const viewportHeight = viewport?.height ?? window.innerHeight
  if (window.innerWidth !== lastWidth) {
    // Turned or resized: what was tall before says nothing now.
    lastWidth = window.innerWidth
    baseline = 0
  }
  const typing = focusedTextField(document) !== null
  baseline = Math.max(baseline, viewportHeight)
  const next = deriveKeyboardState({
    typing,
    baseline,
    viewportHeight,
    viewportOffsetTop: viewport?.offsetTop ?? 0,
    layoutHeight: window.innerHeight,
  })
  if (next.open === state.open && next.overlap === state.overlap) return
  state = next
  for (const listener of listeners) listener()
}

function listenToPage(change: 'addEventListener' | 'removeEventListener'): void {
  window.visualViewport?.[change]('resize', measureKeyboard)
  window.visualViewport?.[change]('scroll', measureKeyboard)
  window[change]('resize', measureKeyboard)
  // On the way down: an overlay may keep these events from the document.
  document[change]('focusin', measureKeyboard, true)
  document[change]('focusout', measureKeyboard, true)
}

export function subscribeKeyboard(listener: () => void): () => void {
  if (listeners.size === 0) {
    measureKeyboard()
    listenToPage('addEventListener')
  }
  listeners.add(listener)
  return () => {
    if (!listeners.delete(listener) || listeners.size > 0) return
    listenToPage('removeEventListener')
    state = CLOSED
  }
}

/** The on-screen keyboard, as far as the page can tell. */
export function useKeyboard(): KeyboardState {
  return useSyncExternalStore(subscribeKeyboard, () => state)
}
