import type { UseQueryResult } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { Card } from '#ui/lists/Card.tsx'
import { ReadFailed } from '#ui/status/ReadFailed.tsx'
import { Skeleton } from '#ui/status/Skeleton.tsx'
import './texts.ts'

interface ReadStateProps {
  read: UseQueryResult
  /** What was read is not shown yet. */
  awaitsMore?: boolean
  /** Says that the read failed. */
  error: string
  lines?: number
}

/** Stands above what was read, and in its place while there is nothing. */
export function ReadState({ read, awaitsMore = false, error, lines = 2 }: ReadStateProps) {
  const { t } = useTranslation('connections')
  // Without a network a read waits instead of failing.
  if (read.isError || (read.isPaused && (read.isPending || read.isPlaceholderData))) {
    return <ReadFailed message={error} onRetry={read.refetch} />
  }
  if (!read.isPending && !awaitsMore) return null
  return (
    <Card>
      <Skeleton lines={lines} aria-label={t('loading')} />
    </Card>
  )
}

export function EmptyCard({ children }: { children: ReactNode }) {
  return <Card className="text-small text-text-secondary">{children}</Card>
}

/** The first line of a card about one centre. */
export function CentreName({ name, children }: { name: string; children?: ReactNode }) {
  return (
    <div className="flex flex-wrap items-center justify-between gap-x-2 gap-y-1">
      <h3 className="font-bold text-heading">
        <bdi>{name}</bdi>
      </h3>
      {children}
    </div>
  )
}

/** What became of something pressed in a card, unless it worked. */
export function RowProblem({ of }: { of: { problem: string | null; isUnsure: boolean } }) {
  return (
    of.problem && (
      <p
        role="alert"
        className={`text-small ${of.isUnsure ? 'text-warning-text' : 'text-error-text'}`}
      >
        {of.problem}
      </p>
    )
  )
}
