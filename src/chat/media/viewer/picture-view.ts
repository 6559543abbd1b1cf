/** How a picture lies in the viewer. */
export interface PictureView {
  zoom: number
  /** In degrees, clockwise. */
  rotation: number
  x: number
  y: number
}

export const FITTED: PictureView = { zoom: 1, rotation: 0, x: 0, y: 0 }

const ZOOM_STEP = 0.25
export const LEAST_ZOOM = 0.5
export const MOST_ZOOM = 5

export const isFitted = ({ zoom, rotation, x, y }: PictureView) =>
  zoom === 1 && rotation === 0 && x === 0 && y === 0

export function zoomed(view: PictureView, steps: number): PictureView {
  const zoom = view.zoom + steps * ZOOM_STEP
  return { ...view, zoom: Math.min(MOST_ZOOM, Math.max(LEAST_ZOOM, zoom)) }
}

/** The view after two fingers have moved apart by a factor, in the steps of the buttons. */
export function pinched(view: PictureView, factor: number): PictureView {
  const { zoom } = zoomed(view, Math.round((view.zoom * (factor - 1)) / ZOOM_STEP))
  // What is in the middle stays there. A picture that fits cannot be dragged, so it comes back.
  if (zoom <= 1) return { ...view, zoom, x: 0, y: 0 }
  return { ...view, zoom, x: (view.x * zoom) / view.zoom, y: (view.y * zoom) / view.zoom }
}

export const turned = (view: PictureView): PictureView => ({
  ...view,
  rotation: (view.rotation + 90) % 360,
})

export function viewAfterKey(view: PictureView, key: string): PictureView {
  switch (key) {
    case '+':
    case '=':
      return zoomed(view, 1)
    case '-':
      return zoomed(view, -1)
    case 'r':
    case 'R':
      return turned(view)
    case '0':
      return FITTED
    default:
      return view
  }
}
