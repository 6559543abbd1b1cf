import type { ReactNode } from 'react'
import type { LoadState } from '#ui/screen/use-loader.ts'
import { ReadFailed } from '#ui/status/ReadFailed.tsx'
import { useGrowthText } from '../growth/growth-text.ts'
import { GrowthSkeleton } from '../growth/Widgets.tsx'

interface LoadedProps<Data> {
  state: LoadState<Data>
  reload: () => unknown
  /** How many cards are hinted at while it loads. */
  cards?: number
  children: (data: Data) => ReactNode
}

/** What a loader has brought. It stays when a later read fails, below a word about that. */
export function Loaded<Data>({ state, reload, cards, children }: LoadedProps<Data>) {
  const { t } = useGrowthText()
  const failed = <ReadFailed message={t('growth.error')} onRetry={reload} />
  if (state.status === 'loading') return <GrowthSkeleton count={cards} />
  if (state.status === 'error') return failed
  return (
    <div className="flex flex-col gap-3">
      {state.stale && failed}
      {children(state.data)}
    </div>
  )
}
