import { Globe } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { usePendingInvitationCount } from '#account/family/centre-invitations.ts'
import { usePendingFamilyInvitationCount } from '#account/family/use-family-members.ts'
import { AccountFace, useAccountName } from '#account/menu/AccountFace.tsx'
import { PersonaSwitchList } from '#account/persona-switch/PersonaSwitchList.tsx'
import { SignOutSheet } from '#account/sign-out/SignOutSheet.tsx'
import { type NavSection, visibleNavSections } from '#core/navigation/sections.ts'
import type { Persona } from '#core/persona/model.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { NavIcon } from '#ui/icons/NavIcon.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import { LanguageSheet } from '../language/LanguageSheet.tsx'
import { languageLabel } from '../language/language-label.ts'
import '../texts.ts'

/** A practitioner has a family's settings and support, in the other home. */
function practitionerSections(): NavSection[] {
  return visibleNavSections()
    .filter(({ key }) => key === 'account' || key === 'help')
    .map((section) => ({
      ...section,
      rows: section.rows.map((row) => ({ ...row, to: `/practitioner${row.to}` })),
    }))
}

interface MorePageProps {
  persona: Persona
  /** At the end of the row that names the person. */
  badge?: ReactNode
  /** Below the row that names the person. */
  notice?: ReactNode
  /** Before the group of the account. */
  firstGroup?: ReactNode
  /** Rows of the account, before the language. */
  accountRows?: ReactNode
  /** The last group, before the way out. */
  lastGroup?: ReactNode
}

/** The menu of either persona: the account, and every page that has no tab of its own. */
export function MorePage(props: MorePageProps) {
  const { persona, badge, notice, firstGroup, accountRows, lastGroup } = props
  const { t, i18n } = useTranslation(['common', 'settings', 'auth'])
  const navigate = useNavigate()
  const name = useAccountName()
  const [initial = ''] = name
  const [isChoosingLanguage, setChoosingLanguage] = useState(false)
  const [isSigningOut, setSigningOut] = useState(false)
  const isGuardian = persona === 'guardian'
  const languageRow = (
    <ListRow
      wrap
      icon={<Globe />}
      title={t('settings:v1.rowLang')}
      caption={t('nav.descriptions.language')}
      trailing={languageLabel(i18n.language)}
      onClick={() => setChoosingLanguage(true)}
    />
  )
  return (
    <main className="mx-auto flex w-full max-w-[40rem] flex-col gap-6 px-gutter pb-10 pt-2">
      <div className="flex flex-col gap-3">
        <PersonaSwitchList />
        <ListGroup variant="list">
          <ListRow
            leading={
              <span className="flex">
                <AccountFace size={40} letter={initial.toUpperCase()} />
              </span>
            }
            title={<bdi>{name}</bdi>}
            trailing={badge}
            onClick={isGuardian ? () => void navigate('/settings?sheet=profile') : undefined}
          />
        </ListGroup>
        {notice}
      </div>
      {firstGroup}
      <MoreMenuSections
        sections={isGuardian ? visibleNavSections() : practitionerSections()}
        accountExtra={
          <>
            {accountRows}
            {languageRow}
          </>
        }
      />
      {lastGroup}
      <AppButton variant="danger-outline" size="lg" block onClick={() => setSigningOut(true)}>
        {t('auth:sidebar.logOut')}
      </AppButton>
      <LanguageSheet open={isChoosingLanguage} onOpenChange={setChoosingLanguage} />
      <SignOutSheet open={isSigningOut} onOpenChange={setSigningOut} />
    </main>
  )
}

interface MoreMenuSectionsProps {
  sections: readonly NavSection[]
  /** Stands after the rows of the account. */
  accountExtra: ReactNode
}

function MoreMenuSections({ sections, accountExtra }: MoreMenuSectionsProps) {
  const { t } = useTranslation()
  const { t: settings } = useTranslation('settings')
  const navigate = useNavigate()
  return sections.map((section) => (
    <ListGroup key={section.key} variant="list" caption={t(section.labelKey)}>
      {section.rows.map((row) => (
        <ListRow
          key={row.key}
          wrap
          icon={<NavIcon role={row.icon} />}
          title={row.ns === 'settings' ? settings(row.labelKey) : t(row.labelKey)}
          caption={t(row.descriptionKey)}
          trailing={row.badge && <InvitationsBadge useCount={COUNTS[row.badge]} />}
          onClick={() => void navigate(row.to)}
        />
      ))}
      {section.key === 'account' && accountExtra}
    </ListGroup>
  ))
}

const COUNTS = {
  pendingInvitations: usePendingInvitationCount,
  familyInvitations: usePendingFamilyInvitationCount,
}

function InvitationsBadge({ useCount }: { useCount(): number | null }) {
  const { i18n } = useTranslation()
  const count = useCount()
  return count ? <Badge tone="warning">{localizeDigits(count, i18n.language)}</Badge> : null
}
