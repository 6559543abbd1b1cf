import { useEffect, useState } from 'react'
import { isInSight, onSightChange } from '#core/lock/in-sight.ts'
import { useLatest } from '../use-latest.ts'

/** How long an opening may wait for what adds to it. */
const PATIENCE_MS = 2000

/**
 * Holds what something was opened with: what is read later would push the rows below from under a finger, and
 * waits for the next opening, or until nobody sees the page. While a new `id` is awaited the opening before it
 * stays; null awaits nothing.
 */
export function useOpening<Value>(id: string | null, value: Value, isRead: boolean) {
  const [opening, setOpening] = useState<{ id: string; value: Value } | null>(null)
  const [overdue, setOverdue] = useState<string | null>(null)
  const isOpen = id === null || opening?.id === id
  if (!isOpen && (isRead || overdue === id)) setOpening({ id, value })
  useEffect(() => {
    if (isOpen) return undefined
    const timer = setTimeout(() => setOverdue(id), PATIENCE_MS)
    return () => clearTimeout(timer)
  }, [isOpen, id])
  const latest = useLatest({ id, value })
  useEffect(
    () =>
      onSightChange(() => {
        if (isInSight()) return
        const { id: shown, value: newest } = latest.current
        setOpening((now) => (now?.id === shown ? { id: shown, value: newest } : now))
      }),
    [latest],
  )
  return { isOpen, opening, setOpening }
}
