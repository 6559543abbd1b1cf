import { Menu } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useLocation } from 'react-router'
import { trimTrailingSlashes } from '#core/navigation/back-stack.ts'
import { useShellStore } from '#core/shell-state/shell-store.ts'
import { isAssistantPagePath } from '#lib/messages/assistant-pages.ts'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { AssistantTitle } from './AssistantTitle.tsx'
import { BackToChatButton } from './BackToChatButton.tsx'

/** The first pages of the sections; the pages below have headers of their own. */
const NAV_ROOT_PATHS = [
  '/',
  '/family',
  '/rooms',
  '/journey',
  '/planner',
  '/settings',
  '/settings/connections',
  '/support',
]

/** Opens the drawer with the sections. */
export function MobileHeader() {
  const { t } = useTranslation()
  const path = trimTrailingSlashes(useLocation().pathname)
  const isDrawerOpen = useShellStore((store) => store.drawerOpen)
  const setDrawerOpen = useShellStore((store) => store.setDrawerOpen)
  if (!NAV_ROOT_PATHS.includes(path)) return null

  const isHome = path === '/'
  const hasWayBack = !isHome && isAssistantPagePath(path)
  return (
    <header
      className={`flex flex-none items-center gap-1 bg-page px-2 pt-safe-top ${isHome ? 'min-h-[calc(var(--qu-safe-top)+4.5rem)] pb-4 wide:px-4' : 'min-h-[calc(var(--qu-safe-top)+3.5rem)] wide:hidden'}`}
    >
      <IconButton
        aria-label={t('nav.menu')}
        aria-haspopup="dialog"
        aria-expanded={isDrawerOpen}
        onClick={() => setDrawerOpen(true)}
        className="wide:hidden"
      >
        <Menu aria-hidden="true" size={24} />
      </IconButton>
      {isHome ? <AssistantTitle /> : <div className="flex-1" />}
      {hasWayBack ? <BackToChatButton /> : <div className="size-tap flex-none wide:hidden" />}
    </header>
  )
}
