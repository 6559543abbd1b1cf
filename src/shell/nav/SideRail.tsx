import { useTranslation } from 'react-i18next'
import { Link, useLocation } from 'react-router'
import { activeTabFor, legacyNavItems, type NavTab } from '#core/navigation/tabs.ts'
import { BrandTile } from '#ui/brand/BrandTile.tsx'
import { NavIcon } from '#ui/icons/NavIcon.tsx'

/** The places of the app beside the page, on wide screens. */
export function SideRail({ items = legacyNavItems() }: { items?: readonly NavTab[] }) {
  const { t } = useTranslation()
  const active = activeTabFor(items, useLocation().pathname)
  return (
    <nav
      aria-label={t('nav.primary')}
      className="hidden w-[max(78px,3.5rem)] flex-none flex-col items-center gap-1 overflow-y-auto border-e border-hairline bg-page pb-4 pt-[calc(var(--qu-safe-top)+1rem)] wide:flex"
    >
      <Link
        to={items[0]?.to ?? '/'}
        aria-label={t('nav.home')}
        className="mb-5 grid size-tap flex-none place-items-center rounded-field"
      >
        <BrandTile className="text-[38px]" />
      </Link>
      {items.map((item) => (
        <Link
          key={item.key}
          to={item.to}
          title={t(item.labelKey)}
          aria-current={item === active ? 'page' : undefined}
          className="flex min-h-[3.75rem] w-[max(68px,3.25rem)] flex-none flex-col items-center justify-center gap-[0.1875rem] rounded-field text-center text-micro font-medium leading-tight text-text-secondary transition-colors duration-fast -outline-offset-2 hover:bg-cream-warm aria-[current=page]:bg-sage-tint aria-[current=page]:font-bold aria-[current=page]:text-heading"
        >
          <NavIcon role={item.icon} size={22} />
          {t(item.labelKey)}
        </Link>
      ))}
    </nav>
  )
}
