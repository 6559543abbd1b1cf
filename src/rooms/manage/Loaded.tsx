import type { UseInfiniteQueryResult } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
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

/** The end of a paged list, which reads the next page. One that fails leaves those before it in place. */
export function MorePages({ read, children }: { read: UseInfiniteQueryResult; children: string }) {
  const readMore = () => void read.fetchNextPage()
  if (read.isFetchNextPageError && !read.isFetching) {
    return <LoadFailedPanel compact onRetry={readMore} />
  }
  return (
    read.hasNextPage && (
      <AppButton variant="text" block busy={read.isFetchingNextPage} onClick={readMore}>
        {children}
      </AppButton>
    )
  )
}
