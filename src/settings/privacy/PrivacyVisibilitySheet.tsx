/*
 * Shows the visibility switches and saves each change at once. `Switches` reads the preferences
 * and hands a changed field to `useSwitchWrite`, which works on the same query key, so the
 * service's answer is what moves the switch. While a write is pending, all rows are busy.
 */
import { useTranslation } from 'react-i18next'
import { PrivacyApi } from '#core/account/privacy.ts'
import { privacyPrefsKey, usePrivacyPrefs } from '#core/account/use-privacy-prefs.ts'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { LoadFailedPanel } from '#ui/status/LoadFailedPanel.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { SettingsSheet, type SheetProps } from '../page/SettingsSheet.tsx'
import { SwitchRow } from '../page/SwitchRow.tsx'
import { useSwitchWrite } from '../page/use-switch-write.ts'

/**
 * `field` is both the key read from the preferences and the key sent back, so one name must serve
 * both ways.
 */
const ROWS = [
  { field: 'lastSeenVisible', labelKey: 'p8b.visLastSeen', subKey: 'p8b.visLastSeenSub' },
  { field: 'seenVisible', labelKey: 'p8b.visSeen', subKey: 'p8b.visSeenSub' },
] as const

export function PrivacyVisibilitySheet(sheet: SheetProps) {
  const { t } = useTranslation('settings')
  return (
    <SettingsSheet {...sheet} title={t('p8b.rowVisibility')} note={t('p8b.visFoot')}>
      <Notice>{t('p8b.visBanner')}</Notice>
      <Switches />
    </SettingsSheet>
  )
}

function Switches() {
  const { t } = useTranslation('settings')
  // With { lastSeenVisible: false } the first switch is off and the second, which isn't named, is
  // on. Without data both are off and disabled.
  const { data: prefs, isError, refetch } = usePrivacyPrefs()
  const write = useSwitchWrite(privacyPrefsKey, PrivacyApi.setPrefs, t('p8b.rowVisibility'))
  return (
    <>
      <ListGroup>
        {ROWS.map(({ field, labelKey, subKey }) => (
          <SwitchRow
            key={field}
            label={t(labelKey)}
            caption={t(subKey)}
            checked={prefs !== undefined && prefs[field] !== false}
            disabled={!prefs}
            busy={write.isPending}
            onChange={(isOn) => write.send({ [field]: isOn })}
          />
        ))}
      </ListGroup>
      {/* Also beside old values: after a write that failed, they may no longer hold. */}
      {isError && <LoadFailedPanel compact onRetry={() => void refetch()} />}
    </>
  )
}
