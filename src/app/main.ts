// The first file of the page. It has to run on engines that cannot read the rest, to say so: the
// build writes it, and whatever it imports statically, in the syntax of 2017. Keep it small.
import { findDeploymentFile } from '#core/config/deployment-file.ts'
import { isNativeShell } from '#core/config/platform.ts'
import { shellConfigUrl } from '#core/config/profile.ts'
import { TOKEN_KEY } from '#core/session/token-key.ts'
import { gateTexts } from '#i18n/gate.ts'
import { renderWebViewGate } from '#native/gate-card.ts'
import { webViewTooOld } from '#native/web-view-gate.ts'

/** The youngest features that compatibility.ts supplies: who has them has the older ones too. */
const isComplete = () => 'inert' in HTMLElement.prototype && 'toSorted' in Array.prototype

/** Whoever is signed in needs more than the sign-in page: it comes beside that, not after it. */
function preloadForSession() {
  try {
    if (localStorage.getItem(TOKEN_KEY) === null) return
  } catch {
    return
  }
  for (const link of document.querySelectorAll<HTMLLinkElement>('link.for-session')) {
    link.rel = 'modulepreload'
  }
}

/** Styles that the page has lost come once more with the application, which without them does not start. */
function askAgainForLostStyles() {
  if (getComputedStyle(document.body).getPropertyValue('--qu-page')) return
  for (const link of document.querySelectorAll('link[rel="stylesheet"]')) link.remove()
}

async function start() {
  preloadForSession()
  askAgainForLostStyles()
  if (isNativeShell()) {
    if (webViewTooOld(navigator.userAgent)) {
      const root = document.getElementById('root')
      if (root) renderWebViewGate(root, gateTexts)
      return
    }
    // The application resolves its configuration while it loads, so the shell's copy comes first.
    const { loadShellConfig } = await import('#native/shell-config.ts')
    await loadShellConfig(shellConfigUrl())
  } else await findDeploymentFile()
  if (!isComplete()) await (await import('./compatibility.ts')).rightTime
  const { boot } = await import('./Application.tsx')
  boot()
}

start().catch((failure: unknown) => {
  // Shows at once what the page has to say when nothing comes (index.html).
  document.body.classList.add('has-failed')
  throw failure
})
