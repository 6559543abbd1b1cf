import { type RefObject, useEffect, useRef } from 'react'

/** The newest value, for effects that outlive a drawing and must call what the newest one was given. */
export function useLatest<Value>(value: Value): RefObject<Value> {
  const latest = useRef(value)
  useEffect(() => {
    latest.current = value
  })
  return latest
}
