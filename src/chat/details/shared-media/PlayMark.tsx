import { Play } from 'lucide-react'

/** Says that a picture is a video. */
export function PlayMark() {
  return (
    <span className="absolute inset-0 m-auto grid size-10 place-items-center rounded-pill bg-on-dark text-own shadow-float">
      <Play aria-hidden="true" size={18} fill="currentColor" />
    </span>
  )
}
