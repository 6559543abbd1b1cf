import { type RefObject, useEffect, useRef } from 'react'
import { topOverlayCloser } from '#core/navigation/back-stack.ts'
import { useLatest } from '../use-latest.ts'
import { focusTrail, keepFocusTrail, returnFocus } from './focus-return.ts'
import { collectInertSiblings } from './inert-background.ts'
import { useOverlayCloser } from './use-overlay-closer.ts'

const FOCUSABLE_SELECTOR = [
  'a[href]',
  'button:not([disabled])',
  'input:not([disabled])',
  'select:not([disabled])',
  'textarea:not([disabled])',
  'video[controls]',
  'audio[controls]',
  '[tabindex]:not([tabindex="-1"])',
].join()

/** What an overlay marks to have the focus first. */
export const MARKED_SELECTOR = '[data-initial-focus]:not([disabled])'

/** Marks words, where an overlay opens unasked: a key that was meant for the page below must press nothing. */
export const restingFocus = { tabIndex: -1, 'data-initial-focus': '' }

/** Overlays that may have the focus while a trap below them is active. */
const OVERLAY_CONTAINER_SELECTOR = [
  '[data-slot="dialog-content"]',
  '[data-slot="sheet-content"]',
  '[data-slot="alert-dialog-content"]',
  '[data-slot="drawer-content"]',
  '[data-radix-popper-content-wrapper]',
  '[data-sonner-toast]',
  '[role="dialog"]',
  '[role="alertdialog"]',
].join()

/** The containers of the active traps, newest last. */
const focusTrapStack: HTMLElement[] = []

const isNewest = (container: HTMLElement) => focusTrapStack[focusTrapStack.length - 1] === container

function initialFocusTarget(container: HTMLElement): HTMLElement {
  return (
    container.querySelector<HTMLElement>(MARKED_SELECTOR) ??
    container.querySelector<HTMLElement>(FOCUSABLE_SELECTOR) ??
    container
  )
}

function moveFocusInside(container: HTMLElement, event: KeyboardEvent): void {
  const stops = Array.from(container.querySelectorAll<HTMLElement>(FOCUSABLE_SELECTOR))
  const focused = document.activeElement
  const first = stops[0]
  const last = stops[stops.length - 1]
  const isInside = focused !== container && container.contains(focused)
  if (isInside && focused !== (event.shiftKey ? first : last)) return
  event.preventDefault()
  const next = event.shiftKey ? last : first
  next?.focus()
}

/**
 * An open dialog of the toolkit hears on the document when something outside it is focused or
 * scrolled, and prevents it. What happens in an overlay above it must not get that far.
 */
function keepFromDialogsBelow(container: HTMLElement, isOnTop: () => boolean): () => void {
  const page = document.documentElement
  const types = ['focusin', 'focusout', 'wheel', 'touchmove'] as const
  const stop = (event: Event) => {
    const place = event.type === 'focusout' ? (event as FocusEvent).relatedTarget : event.target
    if (isOnTop() && place instanceof Node && container.contains(place)) event.stopPropagation()
  }
  for (const type of types) page.addEventListener(type, stop, { passive: true })
  // Such a dialog also takes touches and clicks from all of the page.
  container.style.pointerEvents = 'auto'
  return () => {
    for (const type of types) page.removeEventListener(type, stop)
    container.style.pointerEvents = ''
  }
}

interface FocusTrapOptions {
  /** What Escape and a step back do; without it neither closes the overlay. */
  onEscape?: () => void
  active?: boolean
  /** Keeps the focus and the step back even from overlays that open later. */
  aboveAll?: boolean
}

/**
 * Keeps the focus inside an overlay that a screen draws itself, and everything behind it out of reach.
 * Draw the overlay at the end of the body, or an open dialog hides it from screen readers.
 */
export function useFocusTrap<Container extends HTMLElement = HTMLDivElement>({
  onEscape,
  active = true,
  aboveAll = false,
}: FocusTrapOptions = {}): RefObject<Container | null> {
  const ref = useRef<Container>(null)
  const latestEscape = useLatest(onEscape)
  const isOnTop = useOverlayCloser(active, () => latestEscape.current?.(), aboveAll)

  useEffect(() => {
    const container = ref.current
    if (!active || !container) return

    /** Whether this trap rules over the focus, and no overlay above it does. */
    const isInCharge = () => {
      if (aboveAll) return true
      if (!isNewest(container) || container.closest('[inert]')) return false
      const focused = document.activeElement
      return container.contains(focused) || !focused?.closest(OVERLAY_CONTAINER_SELECTOR)
    }
    const takeFocus = () => initialFocusTarget(container).focus({ preventScroll: true })
    // What is drawn while the trap is active is not inert, and may take the focus.
    const onFocusIn = () => {
      if (!container.contains(document.activeElement) && isOnTop() && isInCharge()) takeFocus()
    }

    const onKeyDown = (event: KeyboardEvent) => {
      if (event.defaultPrevented || event.isComposing || !isInCharge()) return
      if (event.key === 'Tab') moveFocusInside(container, event)
      if (event.key === 'Escape' && latestEscape.current) {
        event.preventDefault()
        topOverlayCloser()?.()
      }
    }

    keepFocusTrail(container, focusTrail())
    focusTrapStack.push(container)
    const showBackground = collectInertSiblings(container)
    const release = keepFromDialogsBelow(container, isOnTop)
    if (!container.hasAttribute('tabindex')) container.tabIndex = -1
    takeFocus()
    document.addEventListener('focusin', onFocusIn, true)
    document.addEventListener('keydown', onKeyDown, true)

    return () => {
      document.removeEventListener('focusin', onFocusIn, true)
      document.removeEventListener('keydown', onKeyDown, true)
      const wasNewest = isNewest(container)
      focusTrapStack.splice(focusTrapStack.lastIndexOf(container), 1)
      release()
      showBackground()
      if (wasNewest || aboveAll) returnFocus(container)
    }
  }, [active, aboveAll, isOnTop, latestEscape])
  return ref
}
