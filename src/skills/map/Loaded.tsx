import type { ReactNode } from 'react'
import type { Reading } from '#ui/screen/use-loader.ts'
import { Loaded as Drawn } from '#ui/status/Loaded.tsx'
import { useGrowthText } from '../growth/growth-text.ts'
import { GrowthSkeleton } from '../growth/Widgets.tsx'

interface LoadedProps<Data> extends Reading<Data> {
  /** How many cards are hinted at while it loads. */
  cards?: number
  children?: (data: Data) => ReactNode
}

/** What a growth screen shows, once it is there. */
export function Loaded<Data>({ cards, ...reading }: LoadedProps<Data>) {
  const { t } = useGrowthText()
  return (
    <div className="flex flex-col gap-3">
      <Drawn {...reading} loading={<GrowthSkeleton count={cards} />} failed={t('growth.error')} />
    </div>
  )
}
