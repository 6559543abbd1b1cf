// What has the focus may go, mostly by its own press, and a keyboard would begin again at the top of the page. The
// focus then goes to what stands in its place, or else before it or around it. Never to a button: a key that is pressed
// once more, or by somebody who sees no ring, would do something that nobody has read.
import { focusTrail, overlayAround } from '../overlays/focus-return.ts'

const PRESSABLE = 'a,button,input,label,select,summary,textarea'

interface Level {
  around: HTMLElement
  /** What lay there before it, the nearest first. */
  before: Element[]
}

/** Where each thing lay when it had the focus, from the inside to the edge of the overlay or the page. */
const places = new WeakMap<Element, Level[]>()
/** What had the focus last, and the buttons that had opened the sheet or menu it lay in. */
let trail: readonly HTMLElement[] = []

function placeOf(element: Element): Level[] {
  const edge = overlayAround(element) ?? element.closest('main,#root')
  const levels: Level[] = []
  let inner = element
  while (edge && inner !== edge && inner.parentElement) {
    const around = inner.parentElement
    const all = Array.from(around.children)
    levels.push({ around, before: all.slice(0, all.indexOf(inner)).reverse() })
    inner = around
  }
  return levels
}

function isNowhere(): boolean {
  const focused = document.activeElement
  const [lost] = trail
  if (focused === null || focused === document.body) return true
  // A sheet takes the focus itself when it loses what had it.
  const isAround = ({ around }: Level) => around === focused && around === overlayAround(around)
  return lost?.isConnected === false && places.get(lost)?.some(isAround) === true
}

function notePlace(): void {
  if (isNowhere()) return
  trail = focusTrail()
  const [focused] = trail
  if (focused) places.set(focused, placeOf(focused))
}

function isTaken(heir: HTMLElement): boolean {
  heir.focus({ preventScroll: true })
  return heir === document.activeElement
}

function take(heir: Element | null | undefined): boolean {
  const isEmpty = !heir?.textContent && !heir?.querySelector('[aria-label]')
  if (!(heir instanceof HTMLElement) || isEmpty || heir.matches(PRESSABLE)) return false
  if (heir.closest('[aria-hidden="true"]')) return false
  if (!heir.hasAttribute('tabindex')) heir.tabIndex = -1
  return isTaken(heir)
}

function takeAt({ around, before }: Level, isRow: boolean): boolean {
  if (!around.isConnected) return false
  // A row that had the focus as a whole goes as a long list moves on. The next ones follow, and each would be read.
  if (isRow) return take(around)
  const last = before.find((it) => it.parentElement === around)
  const next = last ? last.nextElementSibling : around.firstElementChild
  return take(next) || take(last) || take(around)
}

/** Whether what had the focus last has gone, and nothing else has it. */
export function isPlaceLost(): boolean {
  const [lost] = trail
  // A button that is only disabled for now may yet return, or go.
  return lost !== undefined && !lost.getClientRects().length && isNowhere()
}

/** Gives the focus to the nearest place that has stayed, if it is on nothing. Tells whether it did. */
export function keepPlace(): boolean {
  if (!isPlaceLost()) return false
  const lostOnes = trail
  trail = []
  return lostOnes.some(
    (it) =>
      isTaken(it) || places.get(it)?.some((level) => takeAt(level, it.matches('[data-index]'))),
  )
}

/** For a new page, which takes the focus itself, and for whoever has pressed beside every control. */
export function forgetPlace(): void {
  trail = []
}

// Not the window: the second half of a double press gets no further than the document.
document.body.addEventListener('focusin', notePlace, true)
document.body.addEventListener('click', () => (isNowhere() ? forgetPlace() : notePlace()), true)
