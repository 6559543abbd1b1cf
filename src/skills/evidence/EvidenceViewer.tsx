/*
 * Shows the evidence of a task full screen, with buttons and arrow keys to go from piece to piece.
 * The outer component mounts the dialog just when there is something to show; the dialog keeps the
 * position, and hands the current piece to a part that fetches and draws its file. That part
 * starts afresh for each piece, so a file that failed leaves no trace on the next. Leaving goes
 * through the caller's `onClose`, from the button or the Escape key.
 */
import { ChevronLeft, ChevronRight, ImageOff, Mic, X } from 'lucide-react'
import { type KeyboardEvent, useState } from 'react'
import { createPortal } from 'react-dom'
import { useTranslation } from 'react-i18next'
import { useTextDirection } from '#core/language/use-text-direction.ts'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { useFocusTrap } from '#ui/overlays/focus-trap.ts'
import { Spinner } from '#ui/status/Spinner.tsx'
import { VideoPlayer } from '#uploads/playing/VideoPlayer.tsx'
import { useSteadyFile } from '#uploads/stored/use-attachment-url.ts'
import { freshEvidenceDownloadUrl } from '../care-plan/evidence-files.ts'
import type { EvidencePiece } from '../care-plan/records.ts'
import { useGrowthText } from '../growth/growth-text.ts'
import { useEvidenceKindLabel } from './kind-label.ts'

const ON_THE_DARK = 'rounded-pill bg-live-pill text-live-text hover:bg-live-pill-hover'

interface EvidenceViewerProps {
  pieces: readonly EvidencePiece[]
  index: number
  onClose: () => void
}

/** The pieces of one task, one at a time, over everything else. */
export function EvidenceViewer(props: EvidenceViewerProps) {
  // The portal puts the dialog under the body, out of reach of the clipping and stacking of the
  // sheet that opened it. React events still bubble to the parents in the component tree.
  return props.pieces.length > 0 && createPortal(<OpenViewer {...props} />, document.body)
}

function OpenViewer({ pieces, index, onClose }: EvidenceViewerProps) {
  const { t, digits } = useGrowthText()
  const kindLabel = useEvidenceKindLabel()
  const isRtl = useTextDirection() === 'rtl'
  const viewer = useFocusTrap({ onEscape: onClose })
  // The `index` is read on the first render alone: a later change of it does not move an open
  // viewer.
  const [wanted, setWanted] = useState(index)
  // The list can get shorter while the viewer is open. With `wanted` at 2 and two pieces left, the
  // viewer falls back to the first piece.
  const at = wanted < pieces.length ? wanted : 0
  const piece = pieces[at]
  if (!piece) return null
  // There is no wrapping round: before the first piece and after the last one `pieces[next]` is
  // undefined, and the position stays. The keys and the buttons both rely on this check.
  const goTo = (next: number) => pieces[next] && setWanted(next)

  function onKeyDown({ key, target }: KeyboardEvent): void {
    // In a player the arrows wind.
    if (target instanceof HTMLMediaElement) return
    // Forward is to the left in a right-to-left language. On the first of three pieces, ArrowLeft
    // leads to index 1 there, and in a left-to-right language it asks for -1 and does nothing.
    if (key === 'ArrowLeft') goTo(isRtl ? at + 1 : at - 1)
    if (key === 'ArrowRight') goTo(isRtl ? at - 1 : at + 1)
  }

  // A button with `aria-disabled` still takes clicks, so it is `goTo` that stops a step past the
  // end.
  const turn = (to: number, label: string, Arrow: typeof ChevronLeft) => (
    <IconButton
      aria-label={label}
      // Not `disabled`, or the keyboard would lose its place at either end.
      aria-disabled={!pieces[to]}
      onClick={() => goTo(to)}
      className={`${ON_THE_DARK} aria-disabled:opacity-45`}
    >
      <Arrow aria-hidden="true" size={22} className="rtl:-scale-x-100" />
    </IconButton>
  )

  // The media is keyed by `objectId`, so each piece gets new state and a new player, and nothing
  // of the last one plays on.
  return (
    <div
      ref={viewer}
      role="dialog"
      aria-modal="true"
      aria-label={kindLabel(piece.kind)}
      onKeyDown={onKeyDown}
      className="qu-live fixed inset-x-0 top-0 z-overlay flex h-screen flex-col bg-live-page pb-safe-bottom pt-safe-top text-live-text outline-none"
    >
      <div className="flex items-center gap-3 p-3">
        <IconButton
          aria-label={t('evidence.viewer.close')}
          onClick={onClose}
          className={ON_THE_DARK}
        >
          <X aria-hidden="true" size={22} />
        </IconButton>
        <p aria-live="polite" className="font-semibold">
          {kindLabel(piece.kind)}
          {pieces.length > 1 &&
            ` · ${t('evidence.viewer.of', { n: digits(at + 1), total: digits(pieces.length) })}`}
        </p>
      </div>
      <div className="grid min-h-0 flex-1 grid-cols-1 grid-rows-1 place-items-center px-3 pb-3">
        <EvidenceMedia key={piece.objectId} piece={piece} />
      </div>
      {pieces.length > 1 && (
        <div className="flex justify-center gap-6 pb-4">
          {turn(at - 1, t('evidence.viewer.previous'), ChevronLeft)}
          {turn(at + 1, t('evidence.viewer.next'), ChevronRight)}
        </div>
      )}
    </div>
  )
}

function EvidenceMedia({ piece: { objectId, kind } }: { piece: EvidencePiece }) {
  const { t } = useTranslation(['skills', 'common'])
  const kindLabel = useEvidenceKindLabel()
  const { url, isRefused } = useSteadyFile(objectId)
  const [unreadable, setUnreadable] = useState<string | null>(null)
  // Null as long as there is no address, and again once the browser has failed on this very
  // address. A new address is tried anew.
  const src = url === unreadable ? null : url
  const onError = () => setUnreadable(url)

  // Waits while there is neither an address nor a refusal. A refusal without an address goes on to
  // the message at the end, or the spinner would turn for ever.
  if (!url && !isRefused) return <Spinner size={28} label={t('common:states.loading')} />
  // A video does not report to `onError` here: its player gets a way to fetch a fresh address
  // instead.
  if (kind === 'video' && src) {
    return (
      <VideoPlayer src={src} autoPlay onRecoverUrl={() => freshEvidenceDownloadUrl(objectId)} />
    )
  }
  const Icon = kind === 'audio' ? Mic : ImageOff
  if (kind === 'image' && src) {
    return (
      <img
        src={src}
        alt={kindLabel(kind)}
        onError={onError}
        className="max-h-full max-w-full rounded-sm object-contain"
      />
    )
  }
  // A picture or video with an address has returned above. What arrives here is a voice note, or a
  // piece without a usable address, so the player below is for audio alone.
  return (
    <div className="grid w-full max-w-[24rem] justify-items-center gap-5 text-center">
      <span className="grid size-24 place-items-center rounded-pill bg-live-pill">
        <Icon aria-hidden="true" size={40} />
      </span>
      {!src ? (
        <p role="alert">{t('evidence.viewer.unreadable', { what: kindLabel(kind) })}</p>
      ) : (
        // biome-ignore lint/a11y/useMediaCaption: nobody writes captions for a voice note.
        <audio src={src} controls autoPlay onError={onError} className="w-full" />
      )}
    </div>
  )
}
