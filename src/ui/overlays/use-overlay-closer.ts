import { useCallback, useEffect } from 'react'
import { pushOverlayCloser, topOverlayCloser } from '#core/navigation/back-stack.ts'
import { useLatest } from '../use-latest.ts'

/**
 * Puts an overlay on the one stack that decides what a step back closes, for as long as it is
 * open. The result tells whether this overlay lies on top.
 */
export function useOverlayCloser(
  isOpen: boolean,
  close: () => void,
  aboveAll = false,
): () => boolean {
  const latestClose = useLatest(close)
  // Always the same function, so that it is known again on the stack.
  const closer = useCallback(() => latestClose.current(), [latestClose])
  useEffect(
    () => (isOpen ? pushOverlayCloser(closer, aboveAll) : undefined),
    [isOpen, closer, aboveAll],
  )
  return useCallback(() => topOverlayCloser() === closer, [closer])
}
