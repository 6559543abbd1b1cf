const LIVE_REGION_SELECTOR = '[aria-live], [role="status"], [role="alert"]'

const NOT_DRAWN = 'script, style, link'
const HIDING = [
  ['aria-hidden', 'true'],
  ['inert', ''],
] as const

/** What to hide of an element: all of it, or only the parts beside the live regions inside it. */
function partsToHide(element: Element): Element[] {
  if (element.matches(NOT_DRAWN) || element.matches(LIVE_REGION_SELECTOR)) return []
  if (!element.querySelector(LIVE_REGION_SELECTOR)) return [element]
  return Array.from(element.children).flatMap(partsToHide)
}

function partsAround(overlay: Element): Element[] {
  const parts: Element[] = []
  let node = overlay
  while (node.parentElement && node !== document.body) {
    const siblings = Array.from(node.parentElement.children)
    for (const sibling of siblings) if (sibling !== node) parts.push(...partsToHide(sibling))
    node = node.parentElement
  }
  return parts
}

function hide(element: Element): () => void {
  const before = HIDING.map(([name]) => element.getAttribute(name))
  for (const [name, value] of HIDING) element.setAttribute(name, value)
  return () => {
    HIDING.forEach(([name, value], index) => {
      // Whoever changed it meanwhile, as a dialog of the toolkit does when it closes, knows better.
      if (element.getAttribute(name) !== value) return
      const old = before[index]
      if (old == null) element.removeAttribute(name)
      else element.setAttribute(name, old)
    })
  }
}

/** For each overlay what lay around it when it came; what opens above it later stays in reach. */
const backgrounds: Element[][] = []
let hidden: (() => void)[] = []
/** The one child of the body that stays in reach, whatever else is open. */
let cover: Element | null = null

/** Overlays may go in any order, so each time the page is shown first, and hidden for the newest. */
function hideForNewest(): void {
  for (const show of hidden) show()
  const parts = cover
    ? Array.from(document.body.children).filter((it) => it !== cover && !it.matches(NOT_DRAWN))
    : backgrounds[backgrounds.length - 1]
  hidden = (parts ?? []).map(hide)
}

/**
 * Takes everything around an element from screen readers, keyboard and touch, but for what has to
 * be read aloud. The result gives it back.
 */
export function collectInertSiblings(element: Element): () => void {
  const background = partsAround(element)
  backgrounds.push(background)
  hideForNewest()
  return () => {
    const index = backgrounds.indexOf(background)
    if (index < 0) return
    backgrounds.splice(index, 1)
    hideForNewest()
  }
}

/**
 * Takes all of the page but one child of the body out of reach: live regions too, and whatever is drawn
 * later. The result gives it back.
 */
export function sealPageUnder(element: Element): () => void {
  const arrivals = new MutationObserver(hideForNewest)
  arrivals.observe(document.body, { childList: true })
  cover = element
  hideForNewest()
  return () => {
    arrivals.disconnect()
    cover = null
    hideForNewest()
  }
}
