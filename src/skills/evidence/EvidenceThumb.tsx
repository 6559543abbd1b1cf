/*
 * Draws a small tile for one piece of evidence, which opens it when pressed. The file's address is
 * asked for late, and goes from there into a picture or a silent video laid over an icon. If there
 * is no address, or the browser cannot read the file, the icon is what remains, and the tile still
 * opens.
 */
import { Image, Mic, Play } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useInView } from '#chat/details/use-in-view.ts'
import { useHasBeen } from '#ui/use-has-been.ts'
import { useEvidenceUrl } from '../care-plan/evidence-files.ts'
import type { EvidencePiece } from '../care-plan/records.ts'
import { useEvidenceKindLabel } from './kind-label.ts'

const FILLING = 'absolute inset-0 size-full object-cover'

interface EvidenceThumbProps {
  piece: EvidencePiece
  onOpen: () => void
  badge?: ReactNode
}

/** Asks for nothing until it comes near the view: a video may weigh 100 MB. */
export function EvidenceThumb({ piece: { objectId, kind }, onOpen, badge }: EvidenceThumbProps) {
  const kindLabel = useEvidenceKindLabel()
  const [tile, isNear] = useInView({ rootMargin: '200px' })
  // Stays with the tile after it has been near once, so that scrolling away does not take the
  // loaded media down again.
  const wasNear = useHasBeen(isNear)
  // A voice note has nothing to show in a tile, so its address is not asked for here.
  const url = useEvidenceUrl(wasNear && kind !== 'audio' ? objectId : null)
  // Phones take pictures and videos in formats that not every browser reads.
  const [unreadable, setUnreadable] = useState<string | null>(null)
  // Holds the failed address and not a flag: a new address for the same piece differs from it and
  // is tried.
  const media = url && url !== unreadable && { src: url, onError: () => setUnreadable(url) }

  // Order matters inside the button: the media is placed absolutely and covers the image icon,
  // while the play sign and the badge come after it and stay on top. Once `wasNear` is true the
  // ref is dropped, as there is nothing left to watch for.
  return (
    <button
      ref={wasNear ? undefined : tile}
      type="button"
      aria-label={kindLabel(kind)}
      onClick={onOpen}
      className="relative grid size-[4.5rem] flex-none place-items-center overflow-hidden rounded-field border border-hairline bg-cream-warm text-text-muted"
    >
      {kind === 'audio' && <Mic aria-hidden="true" size={26} className="text-teal" />}
      {kind === 'image' && <Image aria-hidden="true" size={24} />}
      {kind === 'image' && media && <img {...media} alt="" decoding="async" className={FILLING} />}
      {kind === 'video' && media && (
        <video {...media} muted playsInline preload="metadata" tabIndex={-1} className={FILLING} />
      )}
      {kind === 'video' && (
        <span className="relative grid size-8 place-items-center rounded-pill bg-scrim text-on-dark">
          <Play aria-hidden="true" size={16} className="fill-current" />
        </span>
      )}
      {badge && <span className="absolute bottom-1 start-1 flex">{badge}</span>}
    </button>
  )
}
