import { useTranslation } from 'react-i18next'
import {
  type NotificationCategories,
  notificationServiceConfigured,
  notificationsApi,
} from '#core/notifications/notification-service.ts'
import { useIsFamilyToken } from '#core/session/page-session.ts'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { SettingsSheet, type SheetProps } from '../page/SettingsSheet.tsx'
import { SwitchRow } from '../page/SwitchRow.tsx'
import { useSwitchWrite } from '../page/use-switch-write.ts'
import { CompanionCheckinsSection } from './CompanionCheckinsSection.tsx'
import { QuietHoursSection } from './QuietHoursSection.tsx'
import { RetryLine } from './RetryLine.tsx'
import { companion, quietHours } from './schedules.ts'
import { useCategories } from './use-categories.ts'

export function NotificationsSheet({ open, onOpenChange }: SheetProps) {
  const { t } = useTranslation('settings')
  const isFamily = useIsFamilyToken()
  return (
    <SettingsSheet
      open={open}
      onOpenChange={(isOpen) => {
        quietHours.dismissFailure()
        companion.dismissFailure()
        onOpenChange(isOpen)
      }}
      title={t('v1.rowNotif')}
      note={t('v1.notifFoot')}
    >
      <ListGroup>
        <Categories />
        {notificationServiceConfigured && <QuietHoursSection />}
        {isFamily && <CompanionCheckinsSection />}
      </ListGroup>
    </SettingsSheet>
  )
}

function Categories() {
  const { t } = useTranslation('settings')
  const { home, queryKey, read, rows } = useCategories()
  const { send, isPending, failed } = useSwitchWrite(
    queryKey,
    (change: NotificationCategories) => notificationsApi.saveCategoryPreferences(change, home),
    t('v1.rowNotif'),
  )
  const isKnown = read.data !== undefined
  const isOn = (categoryId: string) => isKnown && read.data?.[categoryId] !== false
  // The read after a failure may find the change made.
  const isUnsaved = failed && Object.entries(failed).some(([id, wanted]) => isOn(id) !== wanted)
  return (
    <>
      {rows.map(({ key, categoryId, labelKey, subKey }) => (
        <SwitchRow
          key={key}
          label={t(labelKey)}
          caption={t(subKey)}
          checked={isOn(categoryId)}
          disabled={!isKnown}
          busy={isPending}
          onChange={(wanted) => send({ [categoryId]: wanted })}
        />
      ))}
      <div>
        <ListRow
          wrap
          title={t('v1.nAccount')}
          caption={t('v1.nAccountSub')}
          trailing={t('v1.alwaysOn')}
        />
        {read.isLoadingError && <RetryLine text={t('v1.notifLoadFailed')} onRetry={read.refetch} />}
        {isUnsaved && <RetryLine text={t('v1.notifSaveFailed')} onRetry={() => send(failed)} />}
      </div>
    </>
  )
}
