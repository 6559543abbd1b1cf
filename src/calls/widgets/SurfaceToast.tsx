import { useCallback, useEffect, useState } from 'react'

const DURATION_MS = 2400

interface SurfaceToast {
  id: number
  text: string
  variant: 'pill' | 'note'
  duration: number
}

export type ShowSurfaceToast = (
  text: string,
  options?: Partial<Pick<SurfaceToast, 'variant' | 'duration'>>,
) => void

/** A few words on a call's screen, one at a time. */
export function useSurfaceToast() {
  const [surfaceToast, setToast] = useState<SurfaceToast | null>(null)
  useEffect(() => {
    if (!surfaceToast) return
    const timer = setTimeout(() => setToast(null), surfaceToast.duration)
    return () => clearTimeout(timer)
  }, [surfaceToast])

  const showSurfaceToast = useCallback<ShowSurfaceToast>(
    (text, { variant = 'pill', duration = DURATION_MS } = {}) =>
      setToast((shown) => ({ id: (shown?.id ?? 0) + 1, text, variant, duration })),
    [],
  )
  return { surfaceToast, showSurfaceToast }
}

/** Its parent gives it its place, above the controls. */
export function SurfaceToastView({ toast }: { toast: SurfaceToast | null }) {
  if (!toast) return null
  const look = toast.variant === 'note' ? 'bg-call-glass text-on-dark' : 'bg-card text-text'
  return (
    <p
      key={toast.id}
      role="status"
      className={`qu-rise max-w-full self-center rounded-bubble px-4 py-2 text-center text-small ${look}`}
    >
      {toast.text}
    </p>
  )
}
