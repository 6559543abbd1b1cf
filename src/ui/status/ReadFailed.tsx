import type { ComponentProps } from 'react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '../controls/AppButton.tsx'
import { Notice } from './Notice.tsx'

interface ReadFailedProps {
  message: string
  onRetry?: () => unknown
}

/** Stands in the place of what could not be read, or above what could not be read again. */
export function ReadFailed({ message, onRetry }: ReadFailedProps) {
  const { t } = useTranslation()
  return (
    <div className="grid gap-3">
      <Notice tone="error" role="alert">
        {message}
      </Notice>
      {onRetry && (
        <AppButton className="justify-self-start" onClick={() => onRetry()}>
          {t('actions.retry')}
        </AppButton>
      )}
    </div>
  )
}

interface RetryNoticeProps extends ComponentProps<typeof Notice> {
  busy?: boolean
  onRetry: () => unknown
}

/** The same for a part of a screen, with the button inside. */
export function RetryNotice({ busy, onRetry, children, ...rest }: RetryNoticeProps) {
  const { t } = useTranslation()
  return (
    <Notice tone="error" role="alert" {...rest}>
      <p>{children}</p>
      <AppButton size="sm" className="mt-2" busy={busy} onClick={() => onRetry()}>
        {t('actions.retry')}
      </AppButton>
    </Notice>
  )
}
