import { type RefObject, useLayoutEffect } from 'react'

/** The steps of one flow follow each other within a few frames. */
const SAME_MOMENT_MS = 100

/**
 * When one overlay takes the place of another, the page behind must not light up for a moment: the
 * newcomer is there at once ("data-replaces"), and what it replaces is gone ("data-replaced").
 */
function createReplacement() {
  let left: HTMLElement | null = null
  return {
    arrive(element: HTMLElement): void {
      if (!left || left === element) return
      element.dataset.replaces = ''
      left.dataset.replaced = ''
    },
    leave(element: HTMLElement): void {
      left = element
      // A timer, since on a slow phone drawing the newcomer alone may take longer.
      setTimeout(() => {
        if (left === element) left = null
      }, SAME_MOMENT_MS)
    },
  }
}

const scrims = createReplacement()
const panels = createReplacement()

export function useScrimReplacement(scrim: RefObject<HTMLElement | null>, isOpen: boolean): void {
  useLayoutEffect(() => {
    const element = scrim.current
    if (!element || !isOpen) return
    scrims.arrive(element)
    return () => scrims.leave(element)
  }, [scrim, isOpen])
}

/** Replaces only a panel that was taken away while open; others slide out beside the new one. */
export function usePanelReplacement(panel: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const element = panel.current
    if (!element) return
    panels.arrive(element)
    return () => {
      if (element.dataset.state === 'open') panels.leave(element)
    }
  }, [panel])
}
