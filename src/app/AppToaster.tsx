import { useTranslation } from 'react-i18next'
import { Toaster } from 'sonner'

/** Toasts at the bottom stay clear of whatever a screen has placed there. */
const aboveBottom = (gap: string) => `calc(var(--qu-bottom-clearance, 0px) + ${gap})`

export function AppToaster() {
  const { t } = useTranslation()
  return (
    <Toaster
      position="top-right"
      theme="system"
      closeButton
      offset={{ bottom: aboveBottom('24px') }}
      mobileOffset={{ bottom: aboveBottom('12px') }}
      containerAriaLabel={t('toast.regionAria')}
      className="qu-toaster"
      toastOptions={{ closeButtonAriaLabel: t('actions.close'), className: 'qu-toast' }}
    />
  )
}
