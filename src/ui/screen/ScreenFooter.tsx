import { type ReactNode, useContext, useId, useLayoutEffect } from 'react'
import { createPortal } from 'react-dom'
import { useShellStore } from '#core/shell-state/shell-store.ts'
import { ScreenFootersContext } from './screen-footers.ts'

/** A screen's footer, drawn where its layout wants it. */
export function ScreenFooter({ children }: { children: ReactNode }) {
  const footers = useContext(ScreenFootersContext)
  const add = footers?.add
  const addPinnedFooter = useShellStore((store) => store.addPinnedFooter)
  const id = useId()
  useLayoutEffect(() => {
    if (!add) return
    const remove = add(id)
    const unpin = addPinnedFooter()
    return () => {
      remove()
      unpin()
    }
  }, [add, addPinnedFooter, id])

  if (!footers) return <div className="sticky bottom-0 z-bar">{children}</div>
  if (!footers.slot || footers.topId !== id) return null
  return createPortal(children, footers.slot)
}
