import { createContext, type RefObject, useContext } from 'react'

export type Edge = 'top' | 'bottom' | 'left' | 'right'

interface OverlayState {
  isOpen: boolean
  /** Asks whoever owns the overlay; a busy one may stay open. */
  requestClose(): void
  /** The edge of the screen that a drawer is fixed to. */
  direction: Edge
  panel: RefObject<HTMLDivElement | null>
}

export const OverlayContext = createContext<OverlayState | null>(null)

export function useOverlay(): OverlayState {
  const overlay = useContext(OverlayContext)
  if (!overlay) throw new Error('This belongs inside a sheet, dialog or drawer')
  return overlay
}

/**
 * Classes that everything opened from here takes along to the end of the page, where it no longer
 * lies inside its screen: the live stage gives "qu-live" to its sheets and menus.
 */
export const OverlaySchemeContext = createContext('')
