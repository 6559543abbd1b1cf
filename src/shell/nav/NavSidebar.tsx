import { PanelLeftClose } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useShellStore } from '#core/shell-state/shell-store.ts'
import { BrandTile } from '#ui/brand/BrandTile.tsx'
import { BrandWordmark } from '#ui/brand/BrandWordmark.tsx'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { NavSections } from './NavSections.tsx'

/** The sections beside the page, on wide screens; folded, only their icons. */
export function NavSidebar() {
  const { t } = useTranslation()
  const isCollapsed = useShellStore((store) => store.sidebarCollapsed)
  const toggleSidebar = useShellStore((store) => store.toggleSidebar)
  return (
    <div
      data-testid="nav-sidebar"
      data-collapsed={isCollapsed}
      className="hidden w-[288px] flex-none flex-col overflow-hidden border-e border-hairline bg-page pt-safe-top transition-[width] duration-base data-[collapsed=true]:w-[72px] wide:flex print:hidden"
    >
      <div
        className={`flex h-14 flex-none items-center ${isCollapsed ? 'justify-center' : 'justify-between pe-3 ps-5'}`}
      >
        {!isCollapsed && <BrandWordmark className="text-[28px]" />}
        <IconButton
          aria-label={t(isCollapsed ? 'nav.expand' : 'nav.collapse')}
          aria-expanded={!isCollapsed}
          onClick={toggleSidebar}
          className="text-text-secondary"
        >
          {isCollapsed ? (
            <BrandTile className="text-[30px]" />
          ) : (
            <PanelLeftClose aria-hidden="true" size={22} className="rtl:-scale-x-100" />
          )}
        </IconButton>
      </div>
      <NavSections collapsed={isCollapsed} />
    </div>
  )
}
