// What the client uses and browsers of 2021 lack. The first file loads this only where something is
// missing; the build's check refuses newer features that nobody supplies here.
import { newUuid } from '#lib/write-ids.ts'

function supply(target: object, name: string, value: unknown) {
  if (!(name in target)) {
    Object.defineProperty(target, name, { value, configurable: true, writable: true })
  }
}

function at(this: ArrayLike<unknown>, index = 0) {
  const whole = Math.trunc(index) || 0
  return this[whole < 0 ? this.length + whole : whole]
}
for (const { prototype } of [Array, String, Object.getPrototypeOf(Uint8Array)]) {
  supply(prototype, 'at', at)
}

supply(Array.prototype, 'toSorted', function <T>(this: T[], compare?: (a: T, b: T) => number) {
  return Array.from(this).sort(compare)
})

// The player of video streams numbers its sessions.
supply(Crypto.prototype, 'randomUUID', newUuid)

/** Parts of the page that are shown but cannot be touched, focused or read out. */
function supplyInert() {
  Object.defineProperty(HTMLElement.prototype, 'inert', {
    configurable: true,
    enumerable: true,
    get(this: HTMLElement) {
      return this.hasAttribute('inert')
    },
    set(this: HTMLElement, on: unknown) {
      this.toggleAttribute('inert', Boolean(on))
    },
  })

  const style = document.createElement('style')
  style.textContent =
    '[inert],[inert] *{pointer-events:none!important;-webkit-user-select:none!important;user-select:none!important}'
  document.head.append(style)

  // Screen readers know nothing of the attribute, only of this one.
  const hidden = new Set<Element>()
  const hideFromReaders = () => {
    for (const element of hidden) {
      if (element.isConnected && element.hasAttribute('inert')) continue
      element.removeAttribute('aria-hidden')
      hidden.delete(element)
    }
    for (const element of document.querySelectorAll('[inert]:not([aria-hidden])')) {
      element.setAttribute('aria-hidden', 'true')
      hidden.add(element)
    }
  }
  new MutationObserver(hideFromReaders).observe(document, {
    subtree: true,
    childList: true,
    attributeFilter: ['inert'],
  })

  let step = 0
  const noteKey = ({ type, key, shiftKey }: KeyboardEvent) => {
    step = type === 'keydown' && key === 'Tab' ? (shiftKey ? -1 : 1) : 0
  }
  document.addEventListener('keydown', noteKey, true)
  document.addEventListener('keyup', noteKey, true)

  // The Tab key passes over what is inert; any other way in leads back out.
  document.addEventListener('focusin', ({ target, relatedTarget }) => {
    if (!(target instanceof HTMLElement) || !target.closest('[inert]')) return
    const stops = [
      ...document.querySelectorAll<HTMLElement>('a,button,input,select,textarea,[tabindex]'),
    ].filter((element) => element === target || isTabStop(element))
    const next = step ? stops[stops.indexOf(target) + step] : relatedTarget
    if (next instanceof HTMLElement && !next.closest('[inert]')) next.focus()
    else target.blur()
  })
}

const isTabStop = (element: HTMLElement) =>
  element.tabIndex >= 0 &&
  !element.matches(':disabled') &&
  !element.closest('[inert]') &&
  element.getClientRects().length > 0

if (!('inert' in HTMLElement.prototype)) supplyInert()

const IRANIAN_HOUR = { timeZone: 'Asia/Tehran', hour: 'numeric', hourCycle: 'h23' } as const
const summerHour = new Intl.DateTimeFormat('en', IRANIAN_HOUR).format(Date.UTC(2023, 6, 1))
/** Nothing may show a time before this is there. */
export const rightTime = Number(summerHour) === 3 ? null : import('./iran-time.ts')
