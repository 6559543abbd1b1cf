import { useContext } from 'react'
import { ScreenFootersContext } from './screen-footers.ts'

/** Marks where the footers of the screens appear. */
export function ScreenFooterSlot() {
  return <div ref={useContext(ScreenFootersContext)?.setSlot} className="contents" />
}
