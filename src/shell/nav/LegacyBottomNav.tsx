import { useLocation } from 'react-router'
import { activeTabFor, isPlannerSessionPath, legacyNavItems } from '#core/navigation/tabs.ts'
import { BottomBar } from './BottomBar.tsx'

/** What has the whole screen: an open conversation, room, child's page or session. */
const DETAIL_PATH = /^\/(?:(?:chat|room|call)\/|(?:rooms|journey)\/[^/])/

export function LegacyBottomNav() {
  const { pathname } = useLocation()
  if (DETAIL_PATH.test(pathname) || isPlannerSessionPath(pathname)) return null
  const items = legacyNavItems()
  return <BottomBar items={items} active={activeTabFor(items, pathname)} />
}
