import { askShell } from '../config/ask-shell.ts'
import { shellBridge } from '../config/shell-bridge.ts'

const WEB_ADDRESS = /^https?:/i

/** Opens an address outside the app; in the Android shell, in a browser on top of it. */
export function openExternal(url: string): void {
  if (shellBridge() && WEB_ADDRESS.test(url))
    void askShell((shell) => shell.openBrowser({ url, presentationStyle: 'popover' }))
  else window.open(url, '_blank', 'noopener,noreferrer')
}

/** The link around what was clicked, when it leads to another window of the web. */
function externalAnchorOf(target: EventTarget | null): HTMLAnchorElement | null {
  const anchor = target instanceof Element ? target.closest<HTMLAnchorElement>('a[href]') : null
  return anchor?.target === '_blank' && WEB_ADDRESS.test(anchor.href) ? anchor : null
}

/** Makes links to other windows work in the Android shell, whose web view has none. */
export function installExternalLinks(page: Document): () => void {
  const open = (event: MouseEvent) => {
    const anchor = externalAnchorOf(event.target)
    if (!anchor) return
    event.preventDefault()
    openExternal(anchor.href)
  }
  page.addEventListener('click', open, true)
  return () => page.removeEventListener('click', open, true)
}
