/*
 * Shows the evidence of a task and lets the user add to it or take from it, in the task's sheet
 * and, in smaller parts, outside it. The upload lives in the `EvidenceFlow` that is passed in: the
 * components read its pieces, progress and problems, so those that share a flow agree. The panel
 * itself keeps just which piece is open in the viewer and which one it asks about. A removal goes
 * from the cross on a thumb to a question, then through `useWrite`, and comes back to the flow by
 * `onRemoved`.
 */
import { Camera, LoaderCircle, X } from 'lucide-react'
import { useRef, useState } from 'react'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { SteadyButton } from '#ui/controls/SteadyButton.tsx'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { ProgressBar } from '#ui/status/ProgressBar.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { toast } from '#ui/toast.ts'
import { useWrite } from '#ui/use-write.ts'
import { maxEvidencePerItem, maxEvidenceVideoSeconds } from '../care-plan/evidence-rules.ts'
import type { EvidencePiece } from '../care-plan/records.ts'
import { useGrowthText } from '../growth/growth-text.ts'
import { counted } from '../growth/sentences.ts'
import { EvidenceThumb } from './EvidenceThumb.tsx'
import { EvidenceViewer } from './EvidenceViewer.tsx'
import { useEvidenceKindLabel } from './kind-label.ts'
import { maxMegabytes } from './problems.ts'
import { removingEvidence } from './transfers.ts'
import type { EvidenceFlow } from './use-evidence-flow.ts'

/** All evidence of a task, in its sheet. */
export function EvidencePanel({ flow }: { flow: EvidenceFlow }) {
  const { t, digits } = useGrowthText()
  const kindLabel = useEvidenceKindLabel()
  const { pieces, problem } = flow
  // An index into `pieces`, where 0 is the first piece: test it against null, not for truth, or
  // the first piece would never open.
  const [viewed, setViewed] = useState<number | null>(null)
  // The piece that the removal question is about. The crosses compare it by `objectId`, since a
  // list that was loaded again may hold new objects for the same files.
  const [doomed, setDoomed] = useState<EvidencePiece | null>(null)
  const panel = useRef<HTMLDivElement>(null)

  // The tabIndex of -1 lets code focus the panel without making it a tab stop. In the hint below,
  // the video limit is turned from seconds into minutes: 120 would give 2, but 90 would give 1.5,
  // so a whole number of minutes reads best.
  return (
    <div ref={panel} tabIndex={-1} className="grid gap-3 outline-none">
      {pieces.length > 0 && (
        <ul className="flex flex-wrap gap-x-4 gap-y-3 pt-2">
          {pieces.map((piece, index) => (
            <li key={piece.objectId} className="relative">
              <EvidenceThumb piece={piece} onOpen={() => setViewed(index)} />
              <button
                type="button"
                aria-label={`${t('evidence.remove')} ${kindLabel(piece.kind)}`}
                aria-expanded={doomed?.objectId === piece.objectId}
                onClick={() => setDoomed(piece)}
                className="qu-hit !absolute -end-2 -top-2 grid size-7 place-items-center rounded-pill border border-input-border bg-card text-heading hover:bg-cream-warm aria-expanded:border-error aria-expanded:bg-error aria-expanded:text-on-dark"
              >
                <X aria-hidden="true" size={15} />
              </button>
            </li>
          ))}
        </ul>
      )}
      <EvidenceProgress flow={flow} />
      {doomed && (
        <RemovalQuestion
          key={doomed.objectId}
          flow={flow}
          piece={doomed}
          onClose={() => {
            // Clears the question just if it is still the one that this callback was made for. If
            // piece A was asked about and the user has since pressed the cross of B, `asked` is B
            // and stays.
            setDoomed((asked) => (asked === doomed ? null : asked))
            // The button that had the focus disappears with the question, and the keyboard would
            // lose its place. The panel takes the focus instead, without scrolling the sheet.
            panel.current?.focus({ preventScroll: true })
          }}
        />
      )}
      <AppButton disabled={flow.isSending || flow.full} onClick={flow.add}>
        <Camera aria-hidden="true" size={20} />
        {t('evidence.add')}
      </AppButton>
      <MutedText className="-mt-1 text-caption">
        {t('evidence.addHint', {
          max: digits(maxEvidencePerItem),
          imageMb: digits(maxMegabytes('image')),
          videoMb: digits(maxMegabytes('video')),
          videoMin: digits(maxEvidenceVideoSeconds / 60),
          audioMb: digits(maxMegabytes('audio')),
        })}
      </MutedText>
      {/* Keyed by its words, so that each new problem comes into view: long instructions push it out. */}
      <ProblemNotice key={problem} tone="warning">
        {problem}
      </ProblemNotice>
      {viewed !== null && (
        <EvidenceViewer pieces={pieces} index={viewed} onClose={() => setViewed(null)} />
      )}
    </div>
  )
}

interface RemovalQuestionProps {
  flow: EvidenceFlow
  piece: EvidencePiece
  onClose: () => void
}

/**
 * Asks before a piece is removed, and stays open with the problem when the removal fails. The
 * focus starts on the answer that keeps the piece, so a hasty Enter removes nothing.
 */
function RemovalQuestion({ flow, piece: { objectId, kind }, onClose }: RemovalQuestionProps) {
  const { t } = useGrowthText()
  const question = t('evidence.removeConfirm', { what: useEvidenceKindLabel()(kind) })
  // The object id is part of the key, so that the removal of one piece is not mixed up with that
  // of another.
  const removal = useWrite<true, string>(`evidence ${objectId}`, {
    failed: t('evidence.removeFailed'),
    // The flow and the toast hear of a saved removal in either case. Closing alone depends on
    // `isWanted`.
    onSaved({ isWanted }) {
      flow.onRemoved(objectId)
      toast.success(t('evidence.removed'))
      if (isWanted) onClose()
    },
  })
  // Each press builds a new write. Its `find` lets a removal without an answer still count as
  // done, once the piece is gone from the stored list.
  const remove = () => void removal.write(removingEvidence(flow.task, objectId))
  return (
    <fieldset aria-label={question} className="grid gap-3 rounded-field bg-page p-3.5">
      <p className="font-semibold text-heading">{question}</p>
      <div className="grid grid-cols-2 gap-2">
        <AppButton variant="danger-outline" busy={removal.isBusy} onClick={remove} className="px-2">
          {t('evidence.removeYes')}
        </AppButton>
        <AppButton autoFocus disabled={removal.isStill} onClick={onClose} className="px-2">
          {t('evidence.removeNo')}
        </AppButton>
      </div>
      <ProblemNotice tone="warning">{removal.problem}</ProblemNotice>
    </fieldset>
  )
}

function EvidenceProgress({ flow: { isSending, pct } }: { flow: EvidenceFlow }) {
  const { t, digits } = useGrowthText()
  // A percentage of 0 must pass, as it shows that an upload has begun, hence the test for
  // undefined.
  if (!isSending || pct === undefined) return null
  // The words get a whole number and the bar the exact one: at 42.6 the text says 43 while the bar
  // stands at 42.6.
  const text = t('evidence.uploading', { pct: digits(Math.round(pct)) })
  return (
    <div className="grid gap-1.5">
      <MutedText>{text}</MutedText>
      <ProgressBar aria-label={text} value={pct} total={100} className="h-1.5" />
    </div>
  )
}

/** The upload as a task's card shows it: nobody watches a long one, and a toast is gone when they look again. */
export function EvidenceUploadState({ flow }: { flow: EvidenceFlow }) {
  // A failure goes before progress, so the card never shows both.
  if (!flow.failure) return <EvidenceProgress flow={flow} />
  return <ProblemNotice tone="warning">{flow.failure}</ProblemNotice>
}

/**
 * Opens the same way to add as the button in the panel, and is disabled under the same two
 * conditions: change them together.
 */
export function EvidenceCameraButton({ flow }: { flow: EvidenceFlow }) {
  const { t, digits } = useGrowthText()
  const count = flow.pieces.length
  // Without pieces the second entry is false and is filtered out, which leaves the plain words for
  // adding. With 2 pieces the count follows after the dot, so a screen reader hears what the bare
  // digit shows.
  const label = [t('evidence.add'), count > 0 && t('evidence.count', counted(digits, count))]
    .filter(Boolean)
    .join(' · ')
  return (
    <SteadyButton
      aria-label={label}
      title={label}
      disabled={flow.isSending || flow.full}
      onClick={flow.add}
      className="qu-hit inline-flex h-9 flex-none items-center gap-1 rounded-pill border border-input-border px-3 text-small font-semibold text-teal transition-colors duration-fast hover:bg-cream-warm disabled:pointer-events-none disabled:opacity-45"
    >
      {flow.isSending ? (
        <LoaderCircle aria-hidden="true" size={20} className="animate-spin" />
      ) : (
        <Camera aria-hidden="true" size={20} />
      )}
      {count > 0 && digits(count)}
    </SteadyButton>
  )
}
