import { type UIEvent, useRef, useState } from 'react'
import { useLocation } from 'react-router'

/** At either end of the chat everything is shown. */
const EDGE_PX = 8
/** Fewer pixels are no direction: a finger trembles. */
const DIRECTION_PX = 6
/** Nobody scrolls that far at once; the chat has moved by itself. */
const JUMP_PX = 400
/** Folding so close to the end would push the reader into it. */
const REMAINING_PX = 64

interface ShortcutState {
  top: number
  collapsed: boolean
  height?: number
}

type Scroller = Pick<Element, 'scrollTop' | 'clientHeight' | 'scrollHeight'>

/** Folds the shortcuts on the way to older messages, and shows them on the way back. */
export function shortcutCollapseReducer(
  state: ShortcutState,
  { scrollTop: top, clientHeight: height, scrollHeight }: Scroller,
): ShortcutState {
  const { collapsed } = state
  const remaining = scrollHeight - (top + height)
  if (state.height !== undefined && state.height !== height) return { top, height, collapsed }
  if (top <= EDGE_PX || remaining <= EDGE_PX) return { top, height, collapsed: false }
  const delta = top - state.top
  if (Math.abs(delta) > JUMP_PX) return { top, height, collapsed }
  if (delta < -DIRECTION_PX) {
    return { top, height, collapsed: collapsed || remaining > REMAINING_PX }
  }
  if (delta > DIRECTION_PX) return { top, height, collapsed: false }
  return state
}

export function useShortcutCollapse() {
  const { pathname, search } = useLocation()
  const place = pathname + search
  const latest = useRef<{ place: string; state: ShortcutState }>(undefined)
  const [shown, show] = useState({ place, collapsed: false })
  const collapsed = shown.collapsed && shown.place === place

  /** Listens on the element that holds the page; of all that scrolls inside, only a chat counts. */
  const onScrollCapture = ({ target }: UIEvent) => {
    const scroller = target as Element
    if (!scroller.hasAttribute('data-chat-scroller')) return
    const before =
      latest.current?.place === place
        ? latest.current.state
        : { top: scroller.scrollTop, collapsed: false }
    const state = shortcutCollapseReducer(before, scroller)
    latest.current = { place, state }
    if (state.collapsed !== collapsed) show({ place, collapsed: state.collapsed })
  }
  return { collapsed, onScrollCapture }
}
