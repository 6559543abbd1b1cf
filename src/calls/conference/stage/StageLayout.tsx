import { LayoutGrid, PanelRight, SquareUser } from 'lucide-react'
import type { ReactNode } from 'react'
import type { ConferenceState } from '#live/conference.ts'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { useConferenceTexts } from '../texts.ts'

export type VideoLayout = ConferenceState['videoLayout']

export interface StageItem {
  key: string
  draw(isMain: boolean): ReactNode
}

function gridOf(count: number): string {
  if (count <= 1) return 'grid-rows-1'
  if (count === 2) return 'grid-rows-2 small:grid-cols-2 small:grid-rows-1'
  if (count === 3) return 'grid-cols-2 auto-rows-[minmax(200px,1fr)]'
  if (count === 4) return 'grid-cols-2 grid-rows-2'
  if (count <= 6) return 'grid-cols-2 auto-rows-[minmax(180px,1fr)] small:grid-cols-3'
  if (count <= 9) return 'grid-cols-2 auto-rows-[minmax(160px,1fr)] small:grid-cols-3'
  return 'grid-cols-2 auto-rows-[minmax(150px,1fr)] small:grid-cols-3 wide:grid-cols-4'
}

/** The first item is the large one of the layouts that have one. */
export function StageLayout({ layout, items }: { layout: VideoLayout; items: StageItem[] }) {
  const { t } = useConferenceTexts()
  const [main, ...others] = items
  const scrolling = { 'aria-label': t('conference.stage.tiles'), tabIndex: 0 }
  // One grid for "tiled" and "spotlight": a tile that comes to fill the stage keeps picture and focus.
  if (layout !== 'sidebar' || others.length === 0) {
    const shown = layout === 'tiled' ? items : items.slice(0, 1)
    return (
      <section
        {...scrolling}
        className={`grid h-full gap-2 overflow-y-auto ${gridOf(shown.length)}`}
      >
        {shown.map(({ key, draw }) => (
          <div key={key} className="min-h-0 min-w-0">
            {draw(layout !== 'tiled')}
          </div>
        ))}
      </section>
    )
  }
  return (
    <div className="flex h-full flex-col gap-2 min-[1500px]:flex-row">
      <div key={main?.key} className="min-h-0 min-w-0 flex-1">
        {main?.draw(true)}
      </div>
      <section
        {...scrolling}
        className="flex h-28 max-h-[40%] flex-none gap-2 overflow-auto min-[1500px]:h-auto min-[1500px]:max-h-none min-[1500px]:flex-col"
      >
        {others.map(({ key, draw }) => (
          <div key={key} className="w-40 flex-none min-[1500px]:h-32 min-[1500px]:w-48">
            {draw(false)}
          </div>
        ))}
      </section>
    </div>
  )
}

const LAYOUTS = [
  ['tiled', LayoutGrid],
  ['spotlight', SquareUser],
  ['sidebar', PanelRight],
] as const

interface LayoutSwitchProps {
  videoLayout: VideoLayout
  onLayoutChange(layout: VideoLayout): void
}

/** On a phone the switch takes a line of its own in the header. */
export function LayoutSwitch({ videoLayout, onLayoutChange }: LayoutSwitchProps) {
  const { t } = useConferenceTexts()
  return (
    <div className="order-last flex w-full justify-center small:order-none small:w-auto">
      <div className="flex rounded-pill border border-hairline bg-cream-warm p-[3px]">
        {LAYOUTS.map(([layout, Icon]) => (
          <IconButton
            key={layout}
            aria-label={t(`conference.layout.${layout}`)}
            aria-pressed={layout === videoLayout}
            onClick={() => onLayoutChange(layout)}
            className="qu-hit h-9 rounded-pill text-text-secondary aria-pressed:bg-card aria-pressed:text-teal aria-pressed:shadow-[0_1px_3px_var(--qu-input-border)]"
          >
            <Icon aria-hidden="true" size={18} />
          </IconButton>
        ))}
      </div>
    </div>
  )
}
