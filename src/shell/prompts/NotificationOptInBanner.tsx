import { Bell } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { notificationServiceConfigured } from '#core/notifications/notification-service.ts'
import { useWebPush } from '#core/notifications/use-web-push.ts'
import { deviceStorage } from '#core/page/storage.ts'
import { canBeInstalled, installDismissedRecently, useInstallState } from './install-tracking.ts'
import { Suggestion } from './Suggestion.tsx'

/** A choice of the device, which outlives a sign-out. */
const DISMISSED_KEY = 'quorel_notif_optin_dismissed'

/** Explains notifications before the browser asks for them, which it does only once. */
export function NotificationOptInBanner({ className }: { className?: string }) {
  const { t } = useTranslation('chat')
  const { isPermissionOpen, enable } = useWebPush()
  const isInstallSuggested = canBeInstalled(useInstallState()) && !installDismissedRecently()
  const [isHidden, setHidden] = useState(() => deviceStorage.read(DISMISSED_KEY) === '1')
  const [isBusy, setBusy] = useState(false)

  if (!notificationServiceConfigured || isHidden || isInstallSuggested) return null
  if (!isPermissionOpen && !isBusy) return null

  const dismiss = () => {
    deviceStorage.write(DISMISSED_KEY, '1')
    setHidden(true)
  }
  const turnOn = () => {
    setBusy(true)
    enable().then(dismiss, () => setBusy(false))
  }
  return (
    <Suggestion
      about="notifications"
      Icon={Bell}
      action={t(isBusy ? 'shared.notifications.turningOn' : 'shared.notifications.turnOn')}
      busy={isBusy}
      onAccept={turnOn}
      onDismiss={dismiss}
      className={className}
    />
  )
}
