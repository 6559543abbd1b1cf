import { useEffect } from 'react'
import { useNavigate } from 'react-router'
import { appRelativePath, pathOf } from '#lib/app-path.ts'
import { onSignOut } from '../session/on-sign-out.ts'

/** How code outside the router opens a page: notifications, and links that open the app. */
export const SHELL_NAVIGATE_EVENT = 'quorel:shell-navigate'

/** What was asked for last while nobody listened: a tap may come before the pages stand. */
let waiting: string | null = null

onSignOut('stores', () => {
  waiting = null
})

export function shellNavigate(path: string): void {
  waiting = path
  window.dispatchEvent(new CustomEvent(SHELL_NAVIGATE_EVENT, { detail: { path } }))
}

/** Paths come from outside, through links too: only those that stay inside the app are followed. */
export function followShellNavigation(navigate: (path: string) => void): () => void {
  const open = (target: unknown) => {
    waiting = null
    const path = appRelativePath(target)
    if (path) navigate(path)
  }
  const follow = (event: Event) =>
    open((event as CustomEvent<{ path?: unknown } | null>).detail?.path)
  open(waiting)
  window.addEventListener(SHELL_NAVIGATE_EVENT, follow)
  return () => window.removeEventListener(SHELL_NAVIGATE_EVENT, follow)
}

/** Opens what `shellNavigate` asks for. While nobody is signed in, that waits. */
export function useShellNavigation(isSignedIn = true): void {
  const navigate = useNavigate()
  useEffect(
    () => (isSignedIn ? followShellNavigation((path) => void navigate(path)) : undefined),
    [isSignedIn, navigate],
  )
}

/** Where a link to one of the app's own hosts leads inside the app. */
export function appLinkPath(address: string, hosts: readonly string[]): string | null {
  try {
    const url = new URL(address)
    return hosts.includes(url.hostname) ? pathOf(url) : null
  } catch {
    return null
  }
}
