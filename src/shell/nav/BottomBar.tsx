import type { MouseEvent } from 'react'
import { useTranslation } from 'react-i18next'
import { Link } from 'react-router'
import type { NavTab } from '#core/navigation/tabs.ts'
import { NavIcon } from '#ui/icons/NavIcon.tsx'

interface BottomBarProps {
  items: readonly NavTab[]
  active: NavTab | undefined
  /** Where a tab leads, when not to its first page. */
  targetOf?: (item: NavTab) => string | undefined
  onTapActive?: (item: NavTab) => void
  testId?: string
}

/** The places of the app below the page, on narrow screens. */
export function BottomBar({ items, active, targetOf, onTapActive, testId }: BottomBarProps) {
  const { t } = useTranslation()
  const tap = (event: MouseEvent, item: NavTab) => {
    if (item !== active || !onTapActive || event.metaKey || event.ctrlKey) return
    event.preventDefault()
    onTapActive(item)
  }
  return (
    <nav
      aria-label={t('nav.primary')}
      data-testid={testId}
      className="grid flex-none auto-cols-fr grid-flow-col border-t border-hairline bg-card pb-safe-bottom wide:hidden"
    >
      {items.map((item) => (
        <Link
          key={item.key}
          to={targetOf?.(item) ?? item.to}
          aria-current={item === active ? 'page' : undefined}
          onClick={(event) => tap(event, item)}
          className="group flex min-h-16 min-w-0 flex-col items-center justify-center gap-0.5 text-center text-[length:min(var(--qu-type-micro),max(12px,3.4vw))] font-medium leading-tight text-text-muted -outline-offset-2 aria-[current=page]:font-bold aria-[current=page]:text-heading"
        >
          <span className="rounded-pill px-4 py-[0.1875rem] transition-colors duration-fast group-aria-[current=page]:bg-sage-tint">
            <NavIcon role={item.icon} size={22} />
          </span>
          {t(item.labelKey)}
        </Link>
      ))}
    </nav>
  )
}
