import { QueryClientContext } from '@tanstack/react-query'
import { RefreshCw } from 'lucide-react'
import { type ReactNode, useContext, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { queryClient } from '#core/cache/query-client.ts'
import { refreshEverything } from '#core/cache/refresh-everything.ts'
import { mergeClassNames } from '../class-names.ts'
import { ARM_PX, usePullToRefresh } from './pull-to-refresh.ts'

/** How far down the indicator shows in full. */
const SHOWN_PX = 44

interface PullToRefreshProps {
  children: ReactNode
  className?: string
  /** Left out, everything on screen is read again. */
  onRefresh?: () => unknown
  testId?: string
}

/** Reads its content again when the finger pulls it down. */
export function PullToRefresh({ children, className, onRefresh, testId }: PullToRefreshProps) {
  const { t } = useTranslation()
  const cache = useContext(QueryClientContext) ?? queryClient
  const wrapper = useRef<HTMLDivElement>(null)
  const { pull, phase } = usePullToRefresh(wrapper, onRefresh ?? (() => refreshEverything(cache)))
  const isDragging = phase === 'pulling' || phase === 'armed'
  const turn = (Math.min(pull, ARM_PX) / ARM_PX) * 270
  return (
    <div ref={wrapper} data-testid={testId} className={mergeClassNames('relative', className)}>
      <div aria-hidden="true" className="pointer-events-none absolute inset-x-0 top-0 z-float">
        <div
          data-testid="pull-indicator"
          data-phase={phase}
          style={{ transform: `translateY(${pull - SHOWN_PX}px)` }}
          className={mergeClassNames(
            'mx-auto grid size-10 place-items-center rounded-pill border border-hairline bg-card text-teal shadow-float',
            !isDragging && 'transition-[transform,opacity] duration-base',
            phase === 'idle' && 'opacity-0',
          )}
        >
          <RefreshCw
            size={20}
            style={phase === 'refreshing' ? undefined : { transform: `rotate(${turn}deg)` }}
            className={phase === 'refreshing' ? 'animate-spin motion-reduce:animate-none' : ''}
          />
        </div>
      </div>
      <span role="status" className="sr-only">
        {phase === 'refreshing' && t('refresh.refreshing')}
      </span>
      {children}
    </div>
  )
}
