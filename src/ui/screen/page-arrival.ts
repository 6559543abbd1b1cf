// A new page is read from its heading, which has the focus and names the document. A step back leads to what was
// pressed there. Pages do nothing for it; a field that one gives the focus to keeps it. The steps before somebody
// is signed in look after the focus themselves.
import i18next from 'i18next'
import { useLayoutEffect } from 'react'
import { useLocation } from 'react-router'
import { useAppLockStore } from '#core/lock/app-lock-store.ts'
import { focusedTextField, historyIndex, isOverlayOpen } from '#core/navigation/back-stack.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { withoutDirectionOverrides } from '#lib/direction-overrides.ts'
import { focusTrail } from '../overlays/focus-return.ts'
import { forgetPlace, isPlaceLost, keepPlace } from './kept-place.ts'

/** No tabs: one that has the focus again is chosen again. */
const CONTROL = 'a[href], button:not([role="tab"])'
/** What the document is called where its heading is nobody's business. */
const BARE_TITLE = 'Quorel'
/** Whoever listens to a page has moved on in it by then, which no event tells. */
const PATIENCE_MS = 8000
/** Whoever does one of these is not to lose their place to a page that comes late. */
const ACTS = ['click', 'keydown', 'pointerdown', 'wheel']

/** Something pressed, described so that it is known again: a page that is drawn anew has new elements. */
interface Pressed {
  sign: string
  /** Its place among those with the same sign. */
  place: number
  /** How far down the screen it was. */
  top: number
  scrolled: number
}

/** What scrolls the page in every layout. */
const outlet = () => document.querySelector('#root main')?.parentElement

/**
 * An address, or else the first words: a row begins with its name, and goes on with its news. Where each card
 * has the same buttons, the card's name comes before.
 */
function signOf(control: Element): string {
  const words = document.createTreeWalker(control, NodeFilter.SHOW_TEXT, (text) => {
    const hidden = text.parentElement?.closest('[aria-hidden="true"]')
    return hidden && control.contains(hidden) ? NodeFilter.FILTER_REJECT : NodeFilter.FILTER_ACCEPT
  })
  const { href } = control as HTMLAnchorElement
  const card = control.closest('[role="group"]')?.getAttribute('aria-label') ?? ''
  return href || card + (words.nextNode()?.nodeValue || control.getAttribute('aria-label') || '')
}

const controlsLike = (sign: string) =>
  Array.from(document.querySelectorAll<HTMLElement>(CONTROL)).filter((it) => signOf(it) === sign)

const isDrawn = (element: Element) => element.getClientRects().length > 0

/** What was pressed, and the buttons that had opened the sheet or menu it lay in. */
function describe(pressed: Element): Pressed[] {
  return focusTrail(pressed)
    .filter((control) => control.matches(CONTROL))
    .map((control) => {
      const sign = signOf(control)
      const place = controlsLike(sign).indexOf(control)
      const { top } = control.getBoundingClientRect()
      return { sign, place, top, scrolled: outlet()?.scrollTop ?? 0 }
    })
}

const scrolls = (box: Element) =>
  box.scrollHeight > box.clientHeight && /auto|scroll/.test(getComputedStyle(box).overflowY)

/** Gives it the focus, as far down the screen as it was. Tells whether it is there. */
function returnTo({ sign, place, top, scrolled }: Pressed): boolean {
  const control = controlsLike(sign)[place]
  if (!control || !isDrawn(control)) {
    // A long list draws only the rows that are near.
    outlet()?.scrollTo(0, scrolled)
    return false
  }
  control.focus({ preventScroll: true })
  let box = control.parentElement
  while (box && !scrolls(box)) box = box.parentElement
  if (box) box.scrollTop += control.getBoundingClientRect().top - top
  // The screen may be lower by now.
  control.scrollIntoView({ block: 'nearest' })
  return true
}

function read(heading: HTMLElement): void {
  heading.tabIndex = -1
  heading.style.outline = 'none'
  // One that stands in a bar may have the focus still, from the page before.
  heading.blur()
  heading.focus({ preventScroll: true })
}

/** What was pressed last on each screen. */
const departures = new Map<string, Pressed[]>()
/** The address of the page that is drawn: the browser's own is ahead of it, on a slow phone for long. */
let drawn = location.pathname + location.search
let path = location.pathname
let title = ''
/** The address and the title: some screens take the place of others without an address of their own. */
let screen = ''
let index = historyIndex()
let pressed: Pressed[] = []
/** What had the focus when the person last did something. */
let held: Element | null = null
let hasActed = false
/** The heading of the newest screen. One that the screen has given the focus itself is not read twice. */
let known: Element | null = null
let isNewScreen = false
let isStepBack = false
/** Where a step back leads, until it is there or the person goes on. */
let wanted: Pressed[] | undefined
let wantedSince = 0
let frame = 0

function onAct(event: Event): void {
  hasActed = true
  isNewScreen = false
  wanted = undefined
  held = document.activeElement
  isStepBack = (event as KeyboardEvent).key === 'Escape'
  if (event.type !== 'click') return
  const control = (event.target as Element).closest(CONTROL)
  isStepBack = control?.hasAttribute('data-back') === true
  pressed = control ? describe(control) : []
}

/** Notes what was pressed on the screen that goes. */
function leaveScreen(): void {
  // The page may be drawn before anybody else hears of the step.
  isStepBack ||= historyIndex() < index
  if (!isStepBack && pressed.length > 0) departures.set(screen, pressed)
  pressed = []
  screen = ''
  index = historyIndex()
}

/** Notes that the screen is another one. */
function follow(words: string): void {
  const now = `${drawn} ${words}`
  if (now === screen) return
  leaveScreen()
  wanted = isStepBack ? departures.get(now) : undefined
  wantedSince = performance.now()
  // With the same path and title, a tab was chosen: it keeps the focus.
  const to = drawn.replace(/\?.*/, '')
  isNewScreen ||= hasActed && (to !== path || words !== title)
  if (isNewScreen) forgetPlace()
  path = to
  title = words
  screen = now
}

/** A page may have given the focus to a field of its own; a bar may have kept what was pressed there. */
function isFocusFree(): boolean {
  const focused = document.activeElement
  if (!focused || focused.matches('body, h1, [data-back]')) return true
  return isNewScreen && focused === held && !focusedTextField(document)
}

/** Not before whatever has come, or the screen that is left, could see to the focus itself. */
function keepPlaceSoon(): void {
  if (!isPlaceLost()) return
  setTimeout(() => {
    if (wanted || !isPlaceLost()) return
    // Nobody has chosen what has the focus then: a page that comes may take it.
    if (keepPlace()) held = document.activeElement
    // Nothing is left around it: another screen with the same title has come.
    else arriveInPlace()
  })
}

function look(): void {
  frame = 0
  // The innermost page's: a layout may have a heading of its own.
  const heading = Array.from(document.querySelectorAll<HTMLElement>('#root h1'))
    .filter(isDrawn)
    .pop()
  const words = withoutDirectionOverrides(heading?.textContent ?? '').trim()
  const name = i18next.t('brand.name')
  const { isAuthenticated } = useAuthStore.getState()
  const isPrivate = !isAuthenticated || useAppLockStore.getState().locked
  const full = words === name ? name : `${words} · ${name}`
  const shown = isPrivate || !words ? BARE_TITLE : full
  if (document.title !== shown) document.title = shown
  if (!isAuthenticated) {
    departures.clear()
    screen = title = ''
  }
  // The name that a page has until its own is there is not worth hearing.
  const isStandIn = heading?.querySelector('[aria-busy="true"]')
  if (isPrivate || isStandIn) return
  keepPlaceSoon()
  if (isOverlayOpen(document)) return

  follow(words)
  if (performance.now() - wantedSince > PATIENCE_MS) wanted = undefined
  if (!isNewScreen && !wanted) return
  // What was pressed may come later than the heading.
  if (!isFocusFree() || wanted?.some(returnTo)) wanted = undefined
  else if (isNewScreen && heading) {
    if (heading !== document.activeElement || heading === known) read(heading)
    known = heading
  }
  isNewScreen = false
}

function lookSoon(): void {
  if (frame === 0) frame = requestAnimationFrame(look)
}

const page = { childList: true, characterData: true, subtree: true }
new MutationObserver(lookSoon).observe(document.body, page)
// Not the window: the second half of a double press gets no further than the document.
for (const type of ACTS)
  document.body.addEventListener(type, onAct, { capture: true, passive: true })
// Also tells of a step that closes a screen, and leaves the address as it is.
addEventListener('popstate', () => {
  isStepBack ||= historyIndex() < index
})
useAuthStore.subscribe(look)
useAppLockStore.subscribe(look)
look()

/** For a screen in the place of another, which may have the same title: what was pressed there has gone. */
export function arriveInPlace(): void {
  isNewScreen ||= hasActed && document.activeElement === document.body
  lookSoon()
}

/** Tells of each page that comes. */
export function usePageArrival(): void {
  const { pathname, search } = useLocation()
  useLayoutEffect(() => {
    // Not once the next page has its heading: whoever goes back before that finds their place as well.
    leaveScreen()
    drawn = pathname + search
    lookSoon()
  }, [pathname, search])
}
