import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { LoadFailedPanel } from '#ui/status/LoadFailedPanel.tsx'
import { Skeleton } from '#ui/status/Skeleton.tsx'

interface LoadedProps<Data> {
  read: { data: Data | undefined; isError: boolean; isPaused: boolean; refetch(): unknown }
  /** How many rows, or cards, stand in while it loads. */
  lines: number
  variant?: 'row' | 'card'
  children: (data: Data) => ReactNode
}

/** What was read, or why there is nothing yet. A refresh that fails takes nothing away. */
export function Loaded<Data>({ read, lines, variant = 'row', children }: LoadedProps<Data>) {
  const { t } = useTranslation()
  if (read.data !== undefined) return children(read.data)
  if (read.isError || read.isPaused) {
    return <LoadFailedPanel compact={variant === 'row'} onRetry={() => void read.refetch()} />
  }
  return <Skeleton variant={variant} lines={lines} aria-label={t('states.loading')} />
}
