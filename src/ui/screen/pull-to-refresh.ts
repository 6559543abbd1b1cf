import { type RefObject, useEffect, useState } from 'react'
import { useLatest } from '../use-latest.ts'

type PullPhase = 'idle' | 'pulling' | 'armed' | 'refreshing'

/** Movement before a touch counts as a pull, and how far it may stray. */
const SLOP_PX = 8
const RESISTANCE = 0.5
export const ARM_PX = 72
const MOST_PX = 112

function pullDistance(travel: number): number {
  return Math.min(MOST_PX, Math.max(0, travel - SLOP_PX) * RESISTANCE)
}

function isAtTop(start: Element): boolean {
  for (let element: Element | null = start; element; element = element.parentElement) {
    if (element.scrollTop > 0) return false
  }
  return (document.scrollingElement?.scrollTop ?? 0) <= 0
}

interface PullState {
  pull: number
  phase: PullPhase
}

const IDLE: PullState = { pull: 0, phase: 'idle' }

/** Follows one element's touches; tests hand in touches of their own. */
export function followPulls(
  element: HTMLElement,
  refresh: () => unknown,
  show: (state: PullState) => void,
): () => void {
  let start: { x: number; y: number } | null = null
  let isEngaged = false
  let pull = 0
  let isRefreshing = false

  const onStart = (event: TouchEvent) => {
    start = null
    isEngaged = false
    pull = 0
    const [touch] = Array.from(event.touches)
    const target = event.target as Element
    if (isRefreshing || !touch || event.touches.length > 1) return
    if (target.closest('[role="dialog"], [role="alertdialog"]') || !isAtTop(target)) return
    start = { x: touch.clientX, y: touch.clientY }
  }

  const onMove = (event: TouchEvent) => {
    const touch = event.touches[0]
    if (!start || !touch) return
    const across = Math.abs(touch.clientX - start.x)
    const down = touch.clientY - start.y
    if (!isEngaged) {
      if ((across > SLOP_PX && across > down) || down < -SLOP_PX) start = null
      if (!start || down <= SLOP_PX) return
      isEngaged = true
    }
    if (event.cancelable) event.preventDefault()
    pull = pullDistance(down)
    show({ pull, phase: pull >= ARM_PX ? 'armed' : 'pulling' })
  }

  const onEnd = async () => {
    if (isRefreshing) return
    const isArmed = isEngaged && pull >= ARM_PX
    start = null
    isEngaged = false
    if (isArmed) {
      isRefreshing = true
      show({ pull: ARM_PX, phase: 'refreshing' })
      try {
        await refresh()
      } catch {
        // Each screen reports its own trouble.
      }
      isRefreshing = false
    }
    show(IDLE)
  }

  element.addEventListener('touchstart', onStart, { passive: true })
  element.addEventListener('touchmove', onMove, { passive: false })
  element.addEventListener('touchend', onEnd)
  element.addEventListener('touchcancel', onEnd)
  return () => {
    element.removeEventListener('touchstart', onStart)
    element.removeEventListener('touchmove', onMove)
    element.removeEventListener('touchend', onEnd)
    element.removeEventListener('touchcancel', onEnd)
  }
}

export function usePullToRefresh(
  element: RefObject<HTMLElement | null>,
  refresh: () => unknown,
): PullState {
  const [state, setState] = useState(IDLE)
  const latestRefresh = useLatest(refresh)
  useEffect(() => {
    if (!element.current) return
    return followPulls(element.current, () => latestRefresh.current(), setState)
  }, [element, latestRefresh])
  return state
}
