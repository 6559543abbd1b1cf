import { useQuery } from '@tanstack/react-query'
import {
  Ban,
  Bell,
  Building2,
  CircleHelp,
  Eye,
  Globe,
  Info,
  LifeBuoy,
  Lock,
  LogOut,
  Phone,
  Trash2,
  Wallet,
} from 'lucide-react'
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useLocation, useNavigate, useSearchParams } from 'react-router'
import { initialsOf } from '#account/avatar/initials.ts'
import { AccountFace } from '#account/menu/AccountFace.tsx'
import { usePrivacyPrefs } from '#core/account/use-privacy-prefs.ts'
import { useIdentityMe } from '#core/cache/identity.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { featureFlags } from '#core/config/feature-flags.ts'
import { SUPPORT_EMAIL } from '#core/config/profile.ts'
import { useAppLockStore } from '#core/lock/app-lock-store.ts'
import { accountDisplayName } from '#core/people/account-name.ts'
import type { Persona } from '#core/persona/model.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { AfterPaint } from '#ui/screen/AfterPaint.tsx'
import { lazyPart } from '#ui/screen/lazy-part.ts'
import { ScreenHeader } from '#ui/screen/ScreenHeader.tsx'
import { statusBarRoom } from '#ui/screen/status-bar-room.ts'
import { MutedText } from '#ui/text/StyledText.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import { PendingDeletionBanner } from '../deletion/PendingDeletionBanner.tsx'
import { deletionRowLabelKey } from '../deletion/pending-deletions.ts'
import { useOtherStays, usePendingDeletion } from '../deletion/use-pending-deletion.ts'
import { languageLabel } from '../language/language-label.ts'
import { categorySummary } from '../notifications/categories.ts'
import { useCategories } from '../notifications/use-categories.ts'
import { useBlockedUsers } from '../privacy/blocked-users.ts'
import '../texts.ts'
import { SettingsRow } from './SettingsRow.tsx'
import type { SheetKind } from './SettingsSheets.tsx'
import { privacySummary, SUMMARY_KEYS } from './summary.ts'

const SettingsSheets = lazyPart(
  () => import('./SettingsSheets.tsx').then((m) => m.SettingsSheets),
  ({ sheet, onClose }) => ({ isOpen: sheet !== null, close: onClose }),
)

interface SectionProps {
  persona: Persona
  open: (sheet: SheetKind) => void
}

/** The settings of either persona. A practitioner finds language, support and sign-out in the menu. */
export function SettingsPage() {
  const { t } = useTranslation('settings')
  const { pathname } = useLocation()
  const persona = pathname.startsWith('/practitioner') ? 'practitioner' : 'guardian'
  const [sheet, open] = useOpenSheet()
  // What is heard of later would push every row from under a finger, and comes below them.
  const [knowsDeletion] = useState(usePendingDeletion(persona) !== undefined)
  const { isFetched: isAccountRead } = useIdentityMe()
  const isHost = useIsHost(persona)
  const [knowsHost] = useState(isHost)
  return (
    <main className={`mx-auto w-full max-w-[40rem] ${statusBarRoom(pathname)}`}>
      <ScreenHeader title={t('v1.title')} />
      <div className="flex flex-col gap-6 px-gutter pb-10 pt-2">
        {knowsDeletion && <PendingDeletionBanner persona={persona} className="-mb-3" />}
        <ProfileCard onClick={() => open('profile')} />
        <Preferences persona={persona} open={open} />
        <Privacy persona={persona} open={open} />
        <Account persona={persona} open={open} hasIncome={isHost && knowsHost} />
        <Support persona={persona} open={open} />
        {!knowsDeletion && <PendingDeletionBanner persona={persona} />}
        {isHost && !knowsHost && isAccountRead && (
          <ListGroup variant="list">
            <IncomeRow />
          </ListGroup>
        )}
        {persona === 'guardian' && <MutedText className="-mt-2 px-2">{t('v1.foot')}</MutedText>}
      </div>
      <AfterPaint>
        <SettingsSheets persona={persona} sheet={sheet} onClose={() => open(null)} />
      </AfterPaint>
    </main>
  )
}

/** The open sheet. Menus ask for the profile through the address, also while this page is shown already. */
function useOpenSheet() {
  const [search, setSearch] = useSearchParams()
  const [sheet, setSheet] = useState<SheetKind | null>(null)
  useEffect(() => {
    if (!search.has('sheet')) return
    if (search.get('sheet') === 'profile') setSheet('profile')
    const rest = new URLSearchParams(search)
    rest.delete('sheet')
    setSearch(rest, { replace: true })
  }, [search, setSearch])
  return [sheet, setSheet] as const
}

function ProfileCard({ onClick }: { onClick: () => void }) {
  const { t } = useTranslation('settings')
  const { data: me, isLoading } = useIdentityMe()
  const name = accountDisplayName(me)
  return (
    <ListGroup variant="list">
      <ListRow
        leading={
          <span className="flex">
            <AccountFace size={56} letter={initialsOf(name) || '·'} />
          </span>
        }
        title={
          <bdi className="text-lead font-bold text-heading">
            {isLoading ? '…' : name || t('v1.profileKind')}
          </bdi>
        }
        className="py-3"
        onClick={onClick}
      />
    </ListGroup>
  )
}

function Preferences({ persona, open }: SectionProps) {
  const { t, i18n } = useTranslation('settings')
  const { read, rows } = useCategories()
  return (
    <ListGroup variant="list" caption={t('v1.secPrefs')}>
      {persona === 'guardian' && (
        <SettingsRow
          icon={<Globe />}
          label={t('v1.rowLang')}
          value={languageLabel(i18n.language)}
          onClick={() => open('language')}
        />
      )}
      <SettingsRow
        icon={<Bell />}
        label={t('v1.rowNotif')}
        value={t(SUMMARY_KEYS[categorySummary(rows, read.data)])}
        onClick={() => open('notifications')}
      />
    </ListGroup>
  )
}

function Privacy({ persona, open }: SectionProps) {
  const { t, i18n } = useTranslation('settings')
  const isGuardian = persona === 'guardian'
  const blocked = useBlockedUsers(isGuardian).data
  const prefs = usePrivacyPrefs().data
  const hasLock = useAppLockStore((lock) => lock.config !== null)
  return (
    <ListGroup variant="list" caption={t('p8b.secPrivacy')}>
      {isGuardian && (
        <>
          <SettingsRow
            icon={<Ban />}
            label={t('p8b.rowBlocked')}
            value={blocked ? localizeDigits(blocked.length, i18n.language) : t('v1.notifUnknown')}
            onClick={() => open('blocked')}
          />
          <SettingsRow
            icon={<Eye />}
            label={t('p8b.rowVisibility')}
            value={t(SUMMARY_KEYS[privacySummary(prefs)])}
            onClick={() => open('visibility')}
          />
        </>
      )}
      <SettingsRow
        icon={<Lock />}
        label={t('p8b.rowAppLock')}
        value={t(hasLock ? 'v1.onWord' : 'v1.offWord')}
        onClick={() => open('applock')}
      />
    </ListGroup>
  )
}

function Account({ persona, open, hasIncome }: SectionProps & { hasIncome: boolean }) {
  const { t } = useTranslation('settings')
  const navigate = useNavigate()
  const isGuardian = persona === 'guardian'
  const pending = usePendingDeletion(persona)
  const otherStays = useOtherStays(persona)
  return (
    <ListGroup variant="list" caption={t('v1.secAccount')}>
      {hasIncome && <IncomeRow />}
      {isGuardian && (
        <ListRow
          wrap
          icon={<Building2 />}
          title={t('v1.rowConnections')}
          caption={t('v1.rowConnectionsSub')}
          onClick={() => void navigate('/settings/centres')}
        />
      )}
      <SettingsRow
        icon={<Phone />}
        label={t('v1.rowPhone')}
        value={useIdentityMe().data?.phone}
        valueLtr
        onClick={() => open('phone')}
      />
      {isGuardian && (
        <SettingsRow
          icon={<LogOut className="rtl:-scale-x-100" />}
          label={t('v1.rowSignout')}
          danger
          onClick={() => open('signout')}
        />
      )}
      <SettingsRow
        icon={<Trash2 />}
        label={t(deletionRowLabelKey(persona, otherStays))}
        chip={pending && t('deletion.pendingChip')}
        danger
        onClick={() => {
          const path = `${isGuardian ? '' : '/practitioner'}/settings/delete`
          void navigate(path, { state: { fromSettings: true } })
        }}
      />
    </ListGroup>
  )
}

/** Whether to show the way to a host's income. */
function useIsHost(persona: Persona): boolean {
  const isSignedIn = useAuthStore(({ token }) => Boolean(token))
  const { data: listing } = useQuery({
    queryKey: queryKeys.lumeth.myHost,
    // Where peer care is not offered, its client is never fetched.
    queryFn: () => import('#lumeth/api/lumeth-api.ts').then((m) => m.lumethApi.myHost()),
    enabled: persona === 'guardian' && featureFlags.lumeth() && isSignedIn,
    staleTime: 60_000,
    gcTime: Number.POSITIVE_INFINITY,
    retry: false,
  })
  return Boolean(listing)
}

function IncomeRow() {
  const { t } = useTranslation('settings')
  const navigate = useNavigate()
  return (
    <ListRow
      wrap
      icon={<Wallet />}
      title={t('v1.rowIncome')}
      caption={t('v1.rowIncomeSub')}
      onClick={() => void navigate('/settings/income')}
    />
  )
}

function Support({ persona, open }: SectionProps) {
  const { t } = useTranslation('settings')
  const navigate = useNavigate()
  const isGuardian = persona === 'guardian'
  return (
    <ListGroup variant="list" caption={t(isGuardian ? 'p8b.secSupport' : 'v1.secAbout')}>
      {isGuardian && (
        <>
          {SUPPORT_EMAIL && (
            <SettingsRow
              icon={<CircleHelp />}
              label={t('p8b.rowHelp')}
              onClick={() => open('help')}
            />
          )}
          <SettingsRow
            icon={<LifeBuoy />}
            label={t('support.row')}
            onClick={() => void navigate('/support')}
          />
        </>
      )}
      <SettingsRow icon={<Info />} label={t('v1.rowAbout')} onClick={() => open('about')} />
    </ListGroup>
  )
}
