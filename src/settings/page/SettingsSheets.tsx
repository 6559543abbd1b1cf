/*
 * Keeps all the settings sheets mounted side by side and lets one value, `sheet`, decide which is
 * open. The parent owns that value: a sheet that wants to close reports it, and `onClose` passes
 * the wish on. The phone sheet is small enough to live here, and shows the number from the
 * identity read.
 */
import { useTranslation } from 'react-i18next'
import { SignOutSheet } from '#account/sign-out/SignOutSheet.tsx'
import { useIdentityMe } from '#core/cache/identity.ts'
import type { Persona } from '#core/persona/model.ts'
import { Card } from '#ui/lists/Card.tsx'
import { AppLockSheet } from '../app-lock/AppLockSheet.tsx'
import { AboutSheet } from '../help/AboutSheet.tsx'
import { HelpSheet } from '../help/HelpSheet.tsx'
import { LanguageSheet } from '../language/LanguageSheet.tsx'
import { NotificationsSheet } from '../notifications/NotificationsSheet.tsx'
import { BlockedUsersSheet } from '../privacy/BlockedUsersSheet.tsx'
import { PrivacyVisibilitySheet } from '../privacy/PrivacyVisibilitySheet.tsx'
import { ProfileSheet } from '../profile/ProfileSheet.tsx'
import { SettingsSheet, type SheetProps } from './SettingsSheet.tsx'

/**
 * Each kind needs its own element in `SettingsSheets`; a kind without one would pass the type
 * check and open nothing.
 */
export type SheetKind =
  | 'profile'
  | 'language'
  | 'notifications'
  | 'blocked'
  | 'visibility'
  | 'applock'
  | 'phone'
  | 'signout'
  | 'help'
  | 'about'

interface SettingsSheetsProps {
  persona: Persona
  /** The one that is open. */
  sheet: SheetKind | null
  onClose: () => void
}

export function SettingsSheets({ persona, sheet, onClose }: SettingsSheetsProps) {
  // With `sheet` at 'help', `as('help')` gives open true and the other nine kinds give false, so
  // two can't be open together.
  const as = (kind: SheetKind): SheetProps => ({
    open: sheet === kind,
    // A report of true is dropped: opening happens only through `sheet`.
    onOpenChange: (open) => !open && onClose(),
  })
  return (
    <>
      <ProfileSheet {...as('profile')} />
      <LanguageSheet {...as('language')} />
      <NotificationsSheet {...as('notifications')} />
      <BlockedUsersSheet {...as('blocked')} />
      <PrivacyVisibilitySheet {...as('visibility')} />
      <AppLockSheet {...as('applock')} />
      <PhoneSheet {...as('phone')} />
      <SignOutSheet {...as('signout')} />
      <HelpSheet {...as('help')} />
      <AboutSheet {...as('about')} persona={persona} />
    </>
  )
}

function PhoneSheet(sheet: SheetProps) {
  const { t } = useTranslation('settings')
  // Undefined while the identity read has no data; the sheet then shows its title and note without
  // the card.
  const phone = useIdentityMe().data?.phone
  return (
    <SettingsSheet {...sheet} title={t('v1.rowPhone')} note={t('v1.phoneBody')}>
      {phone && (
        <Card className="text-center text-lead font-bold text-heading">
          <bdi dir="ltr">{phone}</bdi>
        </Card>
      )}
    </SettingsSheet>
  )
}
