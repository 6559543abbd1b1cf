import type { ReactNode } from 'react'
import type { LoadState, ReloadOptions } from '#ui/screen/use-loader.ts'
import { GrowthLoadFailed, GrowthSkeleton } from '../growth/Widgets.tsx'

interface LoadedProps<Data> {
  state: LoadState<Data>
  reload: (options?: ReloadOptions) => unknown
  /** How many cards stand there meanwhile. */
  cards?: number
  children: (data: Data) => ReactNode
}

/** What a loader has brought. It stays when a later read fails, below a word about that. */
export function Loaded<Data>({ state, reload, cards, children }: LoadedProps<Data>) {
  if (state.status === 'loading') return <GrowthSkeleton count={cards} />
  if (state.status === 'error') return <GrowthLoadFailed onRetry={reload} />
  return (
    <div className="flex flex-col gap-3">
      {state.stale && <GrowthLoadFailed onRetry={() => reload({ quiet: true })} />}
      {children(state.data)}
    </div>
  )
}
