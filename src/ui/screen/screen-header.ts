import { createContext, type ReactNode, useContext, useId, useLayoutEffect } from 'react'

export interface ScreenHeaderConfig {
  title: ReactNode
  subtitle?: ReactNode
  onBack?: () => void
  backLabel?: string
  action?: ReactNode
}

/** Lets the screens of a layout fill its one app bar; the screen that came last is shown. */
export function createScreenHeaderRegistry() {
  const entries: { id: string; config: ScreenHeaderConfig }[] = []
  const listeners = new Set<() => void>()
  let current: ScreenHeaderConfig | null = null

  const update = () => {
    current = entries[entries.length - 1]?.config ?? null
    for (const listener of listeners) listener()
  }

  return {
    set(id: string, config: ScreenHeaderConfig): void {
      const entry = entries.find((candidate) => candidate.id === id)
      if (entry) entry.config = config
      else entries.push({ id, config })
      update()
    },
    remove(id: string): void {
      const index = entries.findIndex((entry) => entry.id === id)
      if (index < 0) return
      entries.splice(index, 1)
      update()
    },
    current: () => current,
    subscribe(listener: () => void): () => void {
      listeners.add(listener)
      return () => {
        listeners.delete(listener)
      }
    },
  }
}

export type ScreenHeaderRegistry = ReturnType<typeof createScreenHeaderRegistry>

export const ScreenHeaderContext = createContext<ScreenHeaderRegistry | null>(null)

/** Says what the app bar shows while this screen is drawn; tells whether there is an app bar. */
export function useScreenHeader(config: ScreenHeaderConfig | null): boolean {
  const registry = useContext(ScreenHeaderContext)
  const id = useId()
  // After every drawing: texts and actions are new each time, and comparing them is no cheaper.
  useLayoutEffect(() => {
    if (config) registry?.set(id, config)
    else registry?.remove(id)
  })
  useLayoutEffect(() => () => registry?.remove(id), [registry, id])
  return registry !== null
}
