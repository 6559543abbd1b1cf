import { type MouseEvent, type TouchEvent, useEffect, useRef } from 'react'

const LONG_PRESS_MS = 480

const coarsePointer = matchMedia('(pointer: coarse)')

/** Handlers for what a long press opens, with a finger or with the mouse. */
export function useLongPress(onLongPress: () => void, enabled: boolean) {
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const hasFired = useRef(false)
  const cancel = () => clearTimeout(timer.current)
  useEffect(() => () => clearTimeout(timer.current), [])
  if (!enabled) return {}

  const start = () => {
    cancel()
    hasFired.current = false
    timer.current = setTimeout(() => {
      hasFired.current = true
      onLongPress()
    }, LONG_PRESS_MS)
  }
  return {
    onTouchStart: start,
    onTouchMove: cancel,
    // The click that may follow would go to whatever has opened under the finger.
    onTouchEnd: (event: TouchEvent) => {
      cancel()
      if (hasFired.current && event.cancelable) event.preventDefault()
    },
    onTouchCancel: cancel,
    onMouseDown: (event: MouseEvent) => {
      if (event.button === 0) start()
    },
    // A mouse that moves marks text. At rest it reports movements of nothing.
    onMouseMove: ({ movementX, movementY }: MouseEvent) => {
      if (movementX || movementY) cancel()
    },
    onMouseUp: cancel,
    onMouseLeave: cancel,
    onClickCapture: (event: MouseEvent) => {
      if (!hasFired.current) return
      hasFired.current = false
      event.preventDefault()
      event.stopPropagation()
    },
    onContextMenu: (event: MouseEvent) => {
      if (coarsePointer.matches) event.preventDefault()
    },
  }
}
