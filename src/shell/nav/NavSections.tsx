import { useTranslation } from 'react-i18next'
import { useLocation } from 'react-router'
import { usePendingInvitationCount } from '#account/family/centre-invitations.ts'
import { usePendingFamilyInvitationCount } from '#account/family/use-family-members.ts'
import { addTexts } from '#core/language/language.ts'
import { currentNavRow, type NavRow, visibleNavSections } from '#core/navigation/sections.ts'
import en from '#i18n/settings/menu.en.ts'
import fa from '#i18n/settings/menu.fa.ts'
import { BrandRoundMark } from '#ui/brand/BrandRoundMark.tsx'
import { NavIcon } from '#ui/icons/NavIcon.tsx'
import { Eyebrow } from '#ui/text/StyledText.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import { AccountMenu } from './AccountMenu.tsx'
import { NavLinkItem } from './NavLinkItem.tsx'

addTexts('settings', { en, fa })

/** The talk with the assistant, everything beside it, and the account. */
export function NavSections({ collapsed }: { collapsed: boolean }) {
  const { t, i18n } = useTranslation()
  const { t: settings } = useTranslation('settings')
  const location = useLocation()
  const sections = visibleNavSections()
  const current = currentNavRow(sections, location)
  const counts = {
    pendingInvitations: usePendingInvitationCount(),
    familyInvitations: usePendingFamilyInvitationCount(),
  }
  const badgeOf = ({ badge }: NavRow) => {
    const count = badge && counts[badge]
    return count ? localizeDigits(count, i18n.language) : undefined
  }
  return (
    <>
      <nav
        aria-label={t('nav.primary')}
        className="flex min-h-0 flex-1 flex-col gap-0.5 overflow-y-auto overscroll-contain px-3 pb-4"
      >
        <NavLinkItem
          to="/"
          isActive={location.pathname === '/'}
          label={t('nav.assistant')}
          icon={<BrandRoundMark className="text-[24px]" />}
          collapsed={collapsed}
        />
        {sections.map((section) => (
          <div key={section.key} className="flex flex-none flex-col gap-0.5">
            {!collapsed && (
              <Eyebrow as="h2" className="mx-3 mb-1 mt-5">
                {t(section.labelKey)}
              </Eyebrow>
            )}
            {section.rows.map((row) => (
              <NavLinkItem
                key={row.key}
                to={row.to}
                isActive={row === current}
                label={row.ns === 'settings' ? settings(row.labelKey) : t(row.labelKey)}
                icon={<NavIcon role={row.icon} size={20} />}
                badge={badgeOf(row)}
                collapsed={collapsed}
              />
            ))}
          </div>
        ))}
      </nav>
      <div className="flex-none border-t border-hairline p-3 pb-[calc(var(--qu-safe-bottom)+0.75rem)]">
        <AccountMenu collapsed={collapsed} />
      </div>
    </>
  )
}
