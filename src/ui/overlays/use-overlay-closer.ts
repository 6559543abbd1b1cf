import { useCallback, useEffect, useRef } from 'react'
import { pushOverlayCloser, topOverlayCloser } from '#core/navigation/back-stack.ts'

/**
 * Puts an overlay on the one stack that decides what a step back closes, for as long as it is
 * open. The result tells whether this overlay lies on top.
 */
export function useOverlayCloser(isOpen: boolean, close: () => void): () => boolean {
  const latestClose = useRef(close)
  useEffect(() => {
    latestClose.current = close
  })
  // Always the same function, so that it is known again on the stack.
  const closer = useCallback(() => latestClose.current(), [])
  useEffect(() => (isOpen ? pushOverlayCloser(closer) : undefined), [isOpen, closer])
  return useCallback(() => topOverlayCloser() === closer, [closer])
}
