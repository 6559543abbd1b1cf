import { useEffect } from 'react'
import { LoadFailedPanel } from '#ui/status/LoadFailedPanel.tsx'
import { Spinner } from '#ui/status/Spinner.tsx'
import { useInView } from '../use-in-view.ts'
import type { SharedMediaRead } from './use-shared-media.ts'

interface MorePagesProps {
  read: SharedMediaRead
  label?: string
}

/** The end of a list that goes on: once it can be seen, the next page is fetched. */
export function MorePages(props: MorePagesProps) {
  // Anew below each page: the browser tells only a frame later that the end has moved out of view.
  return <EndOfPage key={props.read.dataUpdatedAt} {...props} />
}

function EndOfPage({ read, label }: MorePagesProps) {
  const { hasNextPage, isFetching, isFetchingNextPage, isFetchNextPageError, fetchNextPage } = read
  const [ref, isInView] = useInView({ threshold: 0.1 })
  // After a failure only the person asks again, or the page would do so without end.
  const isDue = hasNextPage && isInView && !isFetching && !isFetchNextPageError
  useEffect(() => {
    if (isDue) void fetchNextPage()
  }, [isDue, fetchNextPage])

  if (!hasNextPage) return null
  if (isFetchNextPageError && !isFetching) {
    return <LoadFailedPanel compact onRetry={() => void fetchNextPage()} />
  }
  return (
    <div
      ref={ref}
      className="flex min-h-14 w-full items-center justify-center gap-2 text-small text-text-muted"
    >
      {isFetchingNextPage && (
        <>
          <Spinner />
          {label}
        </>
      )}
    </div>
  )
}
