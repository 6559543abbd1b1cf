import { CircleAlert, RotateCw } from 'lucide-react'
import type { ComponentProps } from 'react'
import { useTranslation } from 'react-i18next'
import { mergeClassNames } from '../class-names.ts'
import { AppButton } from '../controls/AppButton.tsx'
import { StatePanel } from './StatePanel.tsx'

interface LoadFailedPanelProps extends ComponentProps<'div'> {
  onRetry?: () => void
  title?: string
  description?: string
  /** For a part of a screen; else it fills the free height. */
  compact?: boolean
}

export function LoadFailedPanel({
  onRetry,
  title,
  description,
  compact = false,
  className,
  ...rest
}: LoadFailedPanelProps) {
  const { t } = useTranslation()
  return (
    <StatePanel
      role="status"
      {...rest}
      icon={<CircleAlert />}
      tileClassName="bg-error-tint text-error-text"
      title={title ?? t('loadFailed.title')}
      body={description ?? t('loadFailed.body')}
      action={
        onRetry && (
          <AppButton size={compact ? 'sm' : 'md'} onClick={onRetry}>
            <RotateCw aria-hidden="true" size={20} />
            {t('loadFailed.retry')}
          </AppButton>
        )
      }
      className={mergeClassNames(compact ? 'py-5' : 'flex-1 justify-center', className)}
    />
  )
}
