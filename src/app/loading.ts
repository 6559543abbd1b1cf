import type { DataRouter } from 'react-router'
import { featureFlags } from '#core/config/feature-flags.ts'
import { createNextChance } from '#core/page/next-chance.ts'
import { readPendingRegistration } from '#core/persona/pending-registration.ts'
import { isFamilyToken, useAuthStore } from '#core/session/page-session.ts'
import { partsOf } from '#ui/screen/LazyScreen.tsx'
import { sayNotLoaded } from '#ui/screen/lazy-part.ts'
import { createPart, type Part } from '#ui/screen/part.ts'
import { createBackground } from './background.ts'
import { partsInReach } from './reach.ts'
import { beyondSignIn, screens } from './screens.ts'

/** Safari does not say when it is idle; this leaves it a dozen frames between two files. */
const PAUSE_MS = 200

let realtimeFailures = 0

export const realtime = createPart(async () => {
  try {
    const { fetchRealtime } = await beyondSignIn.load()
    return await fetchRealtime()
  } catch (failure) {
    // No screen waits for it: without a word the page would look live, and be dead.
    if (realtimeFailures++ > 0 && navigator.onLine) sayNotLoaded()
    throw failure
  }
})

let router: DataRouter | undefined
let isNumberBegun = false

function wanted(): Part<unknown>[] {
  const { isAuthenticated, isHydrating, token } = useAuthStore.getState()
  if (!router || isHydrating) return []
  // Older Chromium never asks again for a file that has failed: a tunnel would cost every screen.
  if (!navigator.onLine) return isAuthenticated ? [realtime] : []
  const { routes, state } = router
  const path = state.location.pathname
  if (isAuthenticated) {
    const persona = featureFlags.skills() && !isFamilyToken(token) ? 'practitioner' : 'guardian'
    return [realtime, ...partsOf(screens.AppLockScreen), ...partsInReach(routes, persona, path)]
  }
  if (isNumberBegun || readPendingRegistration()) {
    return [...partsInReach(routes, 'newcomer', path), ...partsOf(screens.ShellChooser)]
  }
  return partsInReach(routes, 'signedOut', path)
}

const whenIdle = () =>
  new Promise<unknown>((resolve) => {
    if (typeof requestIdleCallback === 'function') requestIdleCallback(resolve)
    else setTimeout(resolve, PAUSE_MS)
  })

const lookAgain = createBackground({ wanted, whenIdle, nextChance: createNextChance() })

/** Fetches ahead what the person at this page may open next, and follows them from here on. */
export function loadAhead(pageRouter: DataRouter): () => void {
  router = pageRouter
  lookAgain()
  // Adding it again changes nothing.
  addEventListener('online', lookAgain)
  return useAuthStore.subscribe(lookAgain)
}

/** Typing a number, and the wait for its text message, are time enough to fetch what comes after them. */
export function expectSignIn(): void {
  isNumberBegun = true
  lookAgain()
}
