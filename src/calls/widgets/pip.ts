import type { CSSProperties } from 'react'

export type PipCorner = `${'top' | 'bottom'}-${'start' | 'end'}`

export interface Size {
  width: number
  height: number
}

export interface Position {
  left: number
  top: number
}

/** Keeps the view clear of the bar above and of the controls below. Where both don't fit, the bar's holds. */
const MARGIN = { top: 76, bottom: 240, side: 16 }
export const PIP_SIZE: Size = { width: 92, height: 128 }

const isTop = (corner: PipCorner) => corner.startsWith('top')
const isEnd = (corner: PipCorner) => corner.endsWith('end')

/** The corner nearest to the centre of a dropped view. */
export function pipCornerFor(x: number, y: number, container: Size, isRtl: boolean): PipCorner {
  const isRight = x >= container.width / 2
  return `${y >= container.height / 2 ? 'bottom' : 'top'}-${isRight !== isRtl ? 'end' : 'start'}`
}

export function pipCornerPosition(
  corner: PipCorner,
  container: Size,
  view: Size,
  isRtl: boolean,
): Position {
  const lowest = Math.max(MARGIN.top, container.height - MARGIN.bottom - view.height)
  return {
    left: isEnd(corner) !== isRtl ? container.width - MARGIN.side - view.width : MARGIN.side,
    top: isTop(corner) ? MARGIN.top : lowest,
  }
}

/** The place that `pipCornerPosition` gives, for a container of any size. */
export function pipCornerStyle(corner: PipCorner): CSSProperties {
  const lowest = `max(${MARGIN.top}px, 100% - ${MARGIN.bottom + PIP_SIZE.height}px)`
  return {
    top: isTop(corner) ? MARGIN.top : lowest,
    [isEnd(corner) ? 'insetInlineEnd' : 'insetInlineStart']: MARGIN.side,
  }
}

export function clampPipPosition({ left, top }: Position, container: Size, view: Size): Position {
  return {
    left: Math.max(0, Math.min(left, container.width - view.width)),
    top: Math.max(0, Math.min(top, container.height - view.height)),
  }
}
