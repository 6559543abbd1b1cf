import { useEffect } from 'react'
import type { ReloadOptions } from '#ui/screen/use-loader.ts'
import { useLatest } from '#ui/use-latest.ts'

type Reload = (options: ReloadOptions) => Promise<unknown>

/** How what is on the screen is read again, by its name. */
const reloads = new Map<string, Reload>()

/**
 * Lets writes read this screen again. Whoever has left and come back while something was sent looks at
 * another screen than the one that sent it: its buttons too must stay busy until it shows the change.
 */
export function useReadAgain(name: string, reload: Reload): void {
  const latest = useLatest(reload)
  useEffect(() => {
    const own: Reload = (options) => latest.current(options)
    reloads.set(name, own)
    return () => {
      if (reloads.get(name) === own) reloads.delete(name)
    }
  }, [name, latest])
}

export async function readAgain(name: string, options: ReloadOptions = {}): Promise<void> {
  await reloads.get(name)?.({ quiet: true, ...options })
}
