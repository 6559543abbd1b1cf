import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { TODAY_PATH } from '#core/navigation/tabs.ts'
import { NavIcon } from '#ui/icons/NavIcon.tsx'

const SHORTCUTS = [
  {
    key: 'today',
    icon: 'today',
    to: TODAY_PATH,
    look: 'border-honey-border bg-honey-tint text-honey-deep',
  },
  {
    key: 'child',
    icon: 'journey',
    to: '/journey',
    look: 'border-sage-border bg-sage-tint text-sage-text',
  },
] as const

/** The two pages that a family opens most. Folds away while somebody reads or writes. */
export function FamilyShortcuts({ collapsed }: { collapsed: boolean }) {
  const { t } = useTranslation()
  const navigate = useNavigate()
  return (
    <nav
      data-testid="family-shortcuts"
      data-collapsed={collapsed}
      aria-label={t('nav.shortcuts.label')}
      aria-hidden={collapsed || undefined}
      inert={collapsed}
      className={`flex-none overflow-hidden bg-page transition-[max-height] duration-base ease-out wide:hidden ${collapsed ? 'max-h-0' : 'max-h-[5rem]'}`}
    >
      <div className="flex gap-2 px-gutter pb-3 pt-1">
        {SHORTCUTS.map(({ key, icon, to, look }) => (
          <button
            key={key}
            type="button"
            data-testid={`shortcut-${key}`}
            onClick={() => void navigate(to)}
            className={`flex min-h-tap flex-1 items-center justify-center gap-2 rounded-field border px-2 py-1 text-small font-semibold leading-tight [&>svg]:flex-none ${look}`}
          >
            <NavIcon role={icon} size={20} />
            {t(`nav.shortcuts.${key}`)}
          </button>
        ))}
      </div>
    </nav>
  )
}
