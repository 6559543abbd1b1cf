import { useEffect } from 'react'
import { useNavigate } from 'react-router'
import { appRelativePath } from '#lib/push-target.ts'

/** How code outside the router opens a page: notifications, and links that open the app. */
const SHELL_NAVIGATE_EVENT = 'quorel:shell-navigate'

export function shellNavigate(path: string): void {
  window.dispatchEvent(new CustomEvent(SHELL_NAVIGATE_EVENT, { detail: { path } }))
}

/** Paths come from outside, through links too: only those that stay inside the app are followed. */
export function followShellNavigation(navigate: (path: string) => void): () => void {
  const follow = (event: Event) => {
    const path = appRelativePath((event as CustomEvent<{ path?: unknown } | null>).detail?.path)
    if (path) navigate(path)
  }
  window.addEventListener(SHELL_NAVIGATE_EVENT, follow)
  return () => window.removeEventListener(SHELL_NAVIGATE_EVENT, follow)
}

/** For the layout of the signed-in pages; without it such a navigation is dropped. */
export function useShellNavigation(): void {
  const navigate = useNavigate()
  useEffect(() => followShellNavigation((path) => void navigate(path)), [navigate])
}

/** Where a link to one of the app's own hosts leads inside the app. */
export function appLinkPath(address: string, hosts: readonly string[]): string | null {
  try {
    const { hostname, pathname, search, hash } = new URL(address)
    return hosts.includes(hostname) ? `${pathname}${search}${hash}` : null
  } catch {
    return null
  }
}
