import type { ComponentProps, ReactNode } from 'react'
import { StatePanel } from './StatePanel.tsx'

interface EmptyStateProps extends Omit<ComponentProps<'div'>, 'title'> {
  icon: ReactNode
  title: ReactNode
  body?: ReactNode
  /** One small step, as a button. */
  action?: ReactNode
  isPage?: boolean
}

/** Says what will be here, and offers a first step. */
export function EmptyState(props: EmptyStateProps) {
  return <StatePanel {...props} />
}
