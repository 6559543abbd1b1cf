import { CircleAlert, CircleCheck, Info, TriangleAlert, X } from 'lucide-react'
import { useSyncExternalStore } from 'react'
import { useTranslation } from 'react-i18next'
import { Toaster } from 'sonner'
import { useAuthStore } from '#core/session/page-session.ts'

/** Toasts at the bottom stay clear of whatever a screen has placed there. */
const aboveBottom = (gap: string) => `calc(var(--qu-bottom-clearance, 0px) + ${gap})`

const darkDevice = matchMedia('(prefers-color-scheme: dark)')

function followDevice(onChange: () => void): () => void {
  darkDevice.addEventListener('change', onChange)
  return () => darkDevice.removeEventListener('change', onChange)
}

/** Some toasts show what people wrote, in whichever language. */
const WRITTEN = '[unicode-bidi:plaintext] ltr:text-left rtl:text-right'

/** The exclamation marks outweigh the toaster's own styles, which it adds to the page when it starts. */
const LOOK = {
  toast:
    '!min-h-[52px] flex-wrap !gap-x-3 !gap-y-0 !rounded-card !border-hairline !bg-card !p-1 !ps-4 !text-small !text-text !shadow-float',
  icon: '!m-0 !size-5 text-teal-bright [[data-type=error]_&]:text-error-text [[data-type=warning]_&]:text-warning-text [[data-type=success]_&]:text-success',
  // Beside a button, large letters would stand in a column.
  content: '!gap-0 max-h-[calc(var(--qu-viewport-h)*0.4)] !flex-[1_1_7rem] overflow-y-auto py-1.5',
  title: `!font-semibold !leading-snug ${WRITTEN}`,
  description: `!text-caption !text-text-muted ${WRITTEN}`,
  actionButton:
    'qu-hit !m-0 !h-auto min-h-8 !rounded-sm !bg-cream-warm !px-3 !text-small !font-semibold !text-heading',
  closeButton:
    '!static !order-last !size-tap flex-none !transform-none !border-0 !bg-transparent !text-text-muted',
}

export function AppToaster() {
  const { t } = useTranslation()
  const isDark = useSyncExternalStore(followDevice, () => darkDevice.matches)
  const userId = useAuthStore((state) => state.userId)
  return (
    <Toaster
      // A hidden tab draws no frames: dismissed toasts would slide out before the next person's eyes.
      key={userId}
      position="top-right"
      theme="system"
      closeButton
      offset={{ bottom: aboveBottom('24px') }}
      mobileOffset={{ bottom: aboveBottom('12px') }}
      containerAriaLabel={t('toast.regionAria')}
      className="qu-toaster"
      icons={{
        info: <Info size={20} />,
        success: <CircleCheck size={20} />,
        warning: <TriangleAlert size={20} />,
        error: <CircleAlert size={20} />,
        close: <X size={18} />,
      }}
      toastOptions={{
        closeButtonAriaLabel: t('actions.close'),
        className: isDark ? 'qu-toast qu-live' : 'qu-toast',
        classNames: LOOK,
      }}
    />
  )
}
