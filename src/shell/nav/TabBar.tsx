import { useLocation, useNavigate } from 'react-router'
import { trimTrailingSlashes } from '#core/navigation/back-stack.ts'
import { activeTabFor, isPlannerSessionPath, type NavTab } from '#core/navigation/tabs.ts'
import type { Persona } from '#core/persona/model.ts'
import { useLastTabStore } from '#core/shell-state/last-tab-store.ts'
import { useShellStore } from '#core/shell-state/shell-store.ts'
import { useKeyboard } from '#ui/overlays/keyboard.ts'
import { BottomBar } from './BottomBar.tsx'
import { scrollShellToTop } from './scroll-to-top.ts'

interface TabBarProps {
  items: readonly NavTab[]
  persona: Persona
}

/** Tabs that lead back to where somebody was in them. It makes room for footers and the keyboard. */
export function TabBar({ items, persona }: TabBarProps) {
  const { pathname, search } = useLocation()
  const navigate = useNavigate()
  const lastTabLocation = useLastTabStore((store) => store.lastTabLocation)
  const hasFooter = useShellStore(({ pinnedFooters }) => pinnedFooters > 0)
  const { open: isTyping } = useKeyboard()
  if (hasFooter || isTyping || isPlannerSessionPath(pathname)) return null

  const active = activeTabFor(items, pathname)
  return (
    <BottomBar
      testId="tab-bar"
      items={items}
      active={active}
      targetOf={(item) => (item === active ? undefined : lastTabLocation(persona, item.key))}
      onTapActive={({ to }) => {
        if (trimTrailingSlashes(pathname) !== to || search) void navigate(to)
        else scrollShellToTop()
      }}
    />
  )
}
