import type { Page } from '@playwright/test'

declare global {
  interface Window {
    faultsAtRest(): Promise<string[] | 'splash' | 'known'>
  }
}

/** From its next load on, the page knows when it has come to rest, and what is wrong with it then. */
export function watchForFaults(page: Page) {
  return page.addInitScript(() => {
    const LOADING = '.qu-skeleton, .animate-spin, [aria-busy="true"]'
    const SPOKEN = ['aria-label', 'aria-description', 'alt', 'title', 'placeholder']
    /** A missing text shows its key, a missing value what stands in its place; a host is neither. */
    const RAW =
      /^(?!.*\.example$)([a-z]+:)?[a-z]\w*(\.[a-z]\w*)+$|\{\{|\bundefined\b|\bNaN\b|\[object|Invalid Date/
    const FAILED = /^(تلاش دوباره|Try again)$/
    const CONTROLS = 'a, button, input, textarea, select, img, video'

    const known = new Set<string>()
    let waiting = 0
    let changes = 0
    const { fetch } = window
    window.fetch = (...call) => {
      waiting++
      return fetch(...call).finally(() => waiting--)
    }
    /** The build names each file of a part that is fetched in such a link. */
    function awaitFile(link: Node): void {
      if (!(link instanceof HTMLLinkElement) || link.rel !== 'modulepreload') return
      waiting++
      for (const end of ['load', 'error']) link.addEventListener(end, () => waiting--)
    }
    new MutationObserver((news) => {
      changes++
      if (document.readyState === 'loading') return
      for (const { addedNodes } of news) addedNodes.forEach(awaitFile)
    }).observe(document, { childList: true, subtree: true })

    const all = (selector: string) => [...document.querySelectorAll(selector)]
    const isSeen = (element: Element) => element.checkVisibility({ visibilityProperty: true })
    const idle = () => new Promise((go) => requestAnimationFrame(() => requestIdleCallback(go)))
    const textOf = ({ childNodes }: Element) =>
      [...childNodes]
        .map((node) => (node instanceof Text ? node.data : ''))
        .join('')
        .trim()
    const startOf = ({ outerHTML }: Element) => outerHTML.slice(0, 200)

    const scrollsSideways = (element: Element) =>
      element.scrollWidth > element.clientWidth &&
      /auto|scroll/.test(getComputedStyle(element).overflowX)
    const isLow = ({ clientHeight }: Element) => clientHeight < innerHeight / 2

    /** What is only read out, a line that is cut short, and a strip that is pushed sideways. */
    const mayHoldMore = (frame: Element) =>
      frame.clientWidth === 1 ||
      getComputedStyle(frame).textOverflow === 'ellipsis' ||
      (scrollsSideways(frame) && isLow(frame))

    function sticksOut(element: Element): boolean {
      const { left, right } = element.getBoundingClientRect()
      if (left > -1 && right < innerWidth + 1) return false
      for (let frame: Element | null = element; frame; frame = frame.parentElement) {
        if (mayHoldMore(frame)) return false
      }
      return true
    }

    function faults(): string[] {
      const seen = all('body *').filter(isSeen)
      const said = seen.flatMap((element) => [
        textOf(element),
        ...SPOKEN.map((name) => element.getAttribute(name) ?? ''),
      ])
      const wide = seen.filter(
        (element) =>
          (scrollsSideways(element) && !isLow(element)) ||
          ((textOf(element) || element.matches(CONTROLS)) && sticksOut(element)),
      )
      const { scrollWidth, clientWidth } = document.documentElement
      return [
        ...said.filter((text) => RAW.test(text)).map((text) => `no text: ${text}`),
        ...said.filter((text) => FAILED.test(text)).map(() => 'a part was not loaded'),
        ...wide.map((element) => `too wide: ${startOf(element)}`),
        ...(scrollWidth > clientWidth ? ['the page is too wide'] : []),
      ]
    }

    window.faultsAtRest = async () => {
      const latest = performance.now() + 30_000
      for (let calm = 0; calm < 3; ) {
        const before = changes
        await idle()
        if (document.querySelector('.z-splash')) return 'splash'
        const isDrawn = document.querySelector('main') !== null
        const place = document.documentElement.lang + location.href
        if (isDrawn && known.has(place)) return 'known'
        const loading = all(LOADING).filter(isSeen)
        const isCalm = isDrawn && waiting === 0 && changes === before && loading.length === 0
        calm = isCalm ? calm + 1 : 0
        if (calm === 3) known.add(place)
        if (performance.now() > latest) {
          return [`no rest: ${waiting} calls or files are awaited, and ${loading.map(startOf)}`]
        }
      }
      return faults()
    }
  })
}

/** Null for a place that was looked at before. */
export async function faultsOf(page: Page): Promise<string[] | null> {
  const found = await page.evaluate(() => window.faultsAtRest())
  if (found === 'known') return null
  if (found !== 'splash') return found
  await page.clock.fastForward(2000)
  return faultsOf(page)
}
