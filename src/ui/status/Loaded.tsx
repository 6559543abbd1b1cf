import type { ComponentProps, ReactNode } from 'react'
import type { Reading } from '../screen/use-loader.ts'
import { ReadFailed } from './ReadFailed.tsx'
import { Skeleton } from './Skeleton.tsx'

type Shape = Pick<ComponentProps<typeof Skeleton>, 'lines' | 'variant'>

interface LoadedProps<Data> extends Reading<Data>, Shape {
  /** The shape of what is being read, or what its usual shape says. */
  loading: ReactNode
  /** Says what could not be read. */
  failed: string
  /** Left out where more of a screen than one place shows what is read. */
  children?: (data: Data) => ReactNode
}

/** What `useLoader` reads, once it is there. That it could not be read again, the page says by itself. */
export function Loaded<Data>(props: LoadedProps<Data>) {
  const { state, reload, loading, lines, variant, failed, children } = props
  if (state.status === 'ready') return children?.(state.data)
  if (state.status === 'error') return <ReadFailed message={failed} onRetry={reload} />
  if (typeof loading !== 'string') return loading
  return <Skeleton lines={lines} variant={variant} aria-label={loading} />
}
