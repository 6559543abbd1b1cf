import { overlayAround } from './focus-return.ts'

/** Longer than a hasty finger takes between two presses, shorter than anybody needs to mean the next. */
const DOUBLE_PRESS_MS = 300
const SAME_PLACE_PX = 24

const isSoonAfter = (first: Event, second: Event) =>
  second.timeStamp - first.timeStamp < DOUBLE_PRESS_MS

/** Whether a press is only the second half of a double press. */
function isDoublePress(first: MouseEvent, second: MouseEvent): boolean {
  return (
    isSoonAfter(first, second) &&
    Math.hypot(second.clientX - first.clientX, second.clientY - first.clientY) < SAME_PLACE_PX
  )
}

const CONTROL = 'a,button,input,label,select,summary,textarea,[role^="menuitem"],[role="option"]'
/** Attributes that tell what a press on a control would do, or to which thing. So does its name. */
const MEANING = ['value', 'aria-pressed', 'aria-checked', 'aria-expanded']

interface Place {
  /** An overlay, or the dimming around one; null for the page itself. */
  layer: Element | null
  control: Element | null
  /** Changes with what a press would do. */
  meaning: string
}

function placeOf({ target }: Event): Place {
  const pressed = target as Element
  const nearest = pressed.closest(CONTROL)
  // A label hands its click on to its field: both come from one press.
  const control = (nearest as HTMLLabelElement | null)?.control ?? nearest
  return {
    layer: overlayAround(pressed) ?? pressed.closest('.qu-scrim'),
    control,
    meaning: [
      control?.getAttribute('aria-label') ?? control?.textContent,
      ...MEANING.map((name) => control?.getAttribute(name)),
    ].join(),
  }
}

/** Whether something else lies there now. A press beside every control did nothing: the next one is meant. */
const hasChanged = (before: Place, now: Place) =>
  now.layer !== before.layer ||
  (before.control !== null && (now.control !== before.control || now.meaning !== before.meaning))

/**
 * Ignores the second half of a double press, unless it meets what the first has met. Many people press
 * everything twice. The first press moves another control under the finger, or gives the same one another
 * meaning, and the second would press that unread. Enter and the space bar press what has the focus, which
 * moves as well, and a key that is held presses on and on.
 *
 * An element that React uses again is another control once its name has changed. Where that stays, as in
 * "Remove", a button's `value` says what it is about.
 */
export function ignoreStrayPresses(page: Document): void {
  let last: (Place & { event: MouseEvent }) | null = null
  /** Where the press began that goes on: a menu opens at once, and the click falls beside its button. */
  let touched: Place | null = null
  let isStray = false
  /** The press by a key, until anything else is typed. */
  let keyed: (Place & { event: KeyboardEvent }) | null = null

  const isSecondHalf = (event: MouseEvent) =>
    last !== null && isDoublePress(last.event, event) && hasChanged(last, placeOf(event))

  function onPointerDown(event: PointerEvent): void {
    touched = placeOf(event)
    isStray = isSecondHalf(event)
    // A stray press would close the overlay that it fell beside.
    if (isStray) event.stopPropagation()
  }

  function onPointerUp(event: PointerEvent): void {
    // A menu chooses what a press leaves that has begun elsewhere.
    if (isStray) event.stopPropagation()
  }

  function onClick(event: MouseEvent): void {
    // Keys and scripts click without a pointer.
    if (event.detail === 0) return
    // A finger clicks what lies there when it leaves, which may have come since it touched.
    if (isStray || isSecondHalf(event)) {
      event.preventDefault()
      event.stopPropagation()
    } else {
      last = { event, ...(touched ?? placeOf(event)) }
    }
  }

  function onKeyDown(event: KeyboardEvent): void {
    last = null
    const press = ['Enter', ' '].includes(event.key) ? { event, ...placeOf(event) } : null
    const isSame = press && keyed && (event.repeat || isSoonAfter(keyed.event, event))
    if (isSame && hasChanged(keyed as Place, press)) {
      event.preventDefault()
      event.stopPropagation()
    } else if (!event.repeat) keyed = press
  }

  /** Who has typed since means the next press. */
  function onTyping(): void {
    last = null
    keyed = null
  }

  function onInput({ inputType, target }: InputEvent): void {
    // Enter writes nothing into a field of one line: it sends the form.
    if (inputType !== 'insertLineBreak' || !(target as Element).matches('input')) onTyping()
  }

  page.addEventListener('pointerdown', onPointerDown, true)
  page.addEventListener('pointerup', onPointerUp, true)
  page.addEventListener('click', onClick, true)
  page.addEventListener('keydown', onKeyDown, true)
  page.addEventListener('beforeinput', onInput, true)
  // So has who has chosen a file meanwhile.
  page.addEventListener(
    'change',
    ({ target }) => (target as HTMLInputElement).type === 'file' && onTyping(),
    true,
  )
}

/** About as long as it takes to notice that an overlay has gone by itself. */
const HABIT_MS = 1500

/**
 * Ignores a key that was meant to press something on an overlay which has just gone by itself, pressed once
 * or twice. By then the focus is back where it was, and that key would send a half-written message, or call
 * somebody.
 */
export function ignoreLatePress(): void {
  let before: Event | undefined
  function stop(): void {
    removeEventListener('keydown', ignore, { capture: true })
    removeEventListener('pointerdown', stop, { capture: true })
  }
  function ignore(event: KeyboardEvent): void {
    const isPress =
      event.key === 'Enter' ||
      (event.key === ' ' && !(event.target as Element).closest('input,textarea'))
    if (isPress && (!before || event.repeat || isSoonAfter(before, event))) {
      before = event
      event.preventDefault()
      event.stopImmediatePropagation()
    } else stop()
  }
  addEventListener('keydown', ignore, { capture: true })
  // Who has touched anything since means the next key.
  addEventListener('pointerdown', stop, { capture: true })
  setTimeout(stop, HABIT_MS)
}
