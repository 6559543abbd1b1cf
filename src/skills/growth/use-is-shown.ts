import { useEffect, useRef } from 'react'

/** Whether a notice would still be seen. If not, a failure needs a toast. */
export function useIsShown() {
  const isShown = useRef(false)
  useEffect(() => {
    isShown.current = true
    return () => {
      isShown.current = false
    }
  }, [])
  return isShown
}
