import { type ReactNode, useCallback, useMemo, useState } from 'react'
import { ScreenFootersContext } from './screen-footers.ts'

/** Gives the screens inside one place for their footers; the newest one is shown. */
export function ScreenFooterProvider({ children }: { children: ReactNode }) {
  const [slot, setSlot] = useState<HTMLElement | null>(null)
  const [ids, setIds] = useState<readonly string[]>([])
  const add = useCallback((id: string) => {
    setIds((before) => [...before, id])
    return () => setIds((before) => before.filter((other) => other !== id))
  }, [])
  const topId = ids[ids.length - 1]
  const footers = useMemo(() => ({ slot, setSlot, topId, add }), [slot, topId, add])
  return <ScreenFootersContext value={footers}>{children}</ScreenFootersContext>
}
