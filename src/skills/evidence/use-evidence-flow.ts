import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import {
  type AttachmentSource,
  attachmentSource,
} from '#chat/composer/attachments/attachment-sources.ts'
import { useFilePicker } from '#chat/composer/attachments/use-file-picker.ts'
import { holdPage } from '#core/page/hold-page.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { toast } from '#ui/toast.ts'
import { useLatest } from '#ui/use-latest.ts'
import { uploadRefLabel } from '#uploads/failures/upload-failure.ts'
import { videoDurationOf } from '../care-plan/evidence-files.ts'
import {
  checkEvidenceFile,
  evidenceAccept,
  evidenceKindOf,
  maxEvidencePerItem,
} from '../care-plan/evidence-rules.ts'
import type { EvidencePiece } from '../care-plan/records.ts'
import { useGrowthText } from '../growth/growth-text.ts'
import { type EvidenceProblem, failureText, refusalText } from './problems.ts'
import {
  type EvidenceTask,
  removeEvidence,
  sendEvidence,
  setEvidenceProblem,
  useTransfers,
  watchEvidence,
} from './transfers.ts'

export const evidenceSources = [
  { key: 'camera', picker: attachmentSource('camera') },
  { key: 'video', picker: attachmentSource('recordVideo') },
  { key: 'gallery', picker: { key: 'gallery', accept: evidenceAccept, multiple: false } },
] as const

interface EvidenceFlowOptions extends EvidenceTask {
  /** As last read. */
  evidence: EvidencePiece[]
  /** The panel shows a problem itself; without it a toast does. */
  isPanelOpen: boolean
  onChanged: () => void
}

export type EvidenceFlow = ReturnType<typeof useEvidenceFlow>

/** One for a task: its camera button and its panel show the same pieces and the same upload. */
export function useEvidenceFlow({
  evidence,
  isPanelOpen,
  onChanged,
  ...task
}: EvidenceFlowOptions) {
  const { itemId } = task
  const wording = useGrowthText()
  const { t: common } = useTranslation()
  const { pct, objectId: sentId, problem } = useTransfers((all) => all.get(itemId)) ?? {}
  const [choosing, setChoosing] = useState(false)
  const [pending, setPending] = useState<File | null>(null)
  // What the camera has just taken is kept nowhere else.
  useEffect(() => (pending ? holdPage() : undefined), [pending])
  const { openFilePicker, fieldProps } = useFilePicker(([file]) => file && void picked(file))

  const [read, setRead] = useState(evidence)
  const [pieces, onPieces] = useState(evidence)
  if (read !== evidence) {
    setRead(evidence)
    onPieces(evidence)
  }

  const latest = useLatest({ onChanged, isPanelOpen })
  useEffect(() => {
    const stop = watchEvidence(itemId, { onPieces, onChanged: () => latest.current.onChanged() })
    return () => {
      stop()
      // The panel goes with its card, and an upload may fail long after.
      latest.current.isPanelOpen = false
    }
  }, [itemId, latest])

  function show(problem: EvidenceProblem): void {
    setEvidenceProblem(itemId, problem)
    if (latest.current.isPanelOpen) return
    toast.error(problem.text, { description: uploadRefLabel(common, problem.failure) })
  }

  async function picked(file: File): Promise<void> {
    const isSamePerson = samePersonCheck()
    setEvidenceProblem(itemId)
    const seconds = evidenceKindOf(file) === 'video' ? await videoDurationOf(file) : null
    if (!isSamePerson()) return
    const refusal = checkEvidenceFile(file, pieces.length, seconds)
    if (refusal) show({ text: refusalText(wording, refusal) })
    else setPending(file)
  }

  return {
    pieces,
    pct,
    // A later read may show that the file did arrive.
    problem:
      problem?.failure && pieces.some(({ objectId }) => objectId === sentId) ? undefined : problem,
    choosing,
    pending,
    fieldProps,
    isSending: pct !== undefined,
    full: pieces.length >= maxEvidencePerItem,

    add(): void {
      setEvidenceProblem(itemId)
      setChoosing(true)
    },
    closeChoose: () => setChoosing(false),
    open(source: AttachmentSource): void {
      setChoosing(false)
      openFilePicker(source)
    },
    discard: () => setPending(null),

    async confirm(): Promise<void> {
      const kind = pending && evidenceKindOf(pending)
      setPending(null)
      if (!kind) return
      const outcome = await sendEvidence(task, pending, kind)
      if (outcome === 'sent') toast.success(wording.t('evidence.attached'))
      else if (outcome)
        show({ text: failureText(wording, common, outcome, kind), failure: outcome })
    },

    async remove(objectId: string): Promise<void> {
      if (!problem?.failure) setEvidenceProblem(itemId)
      const isGone = await removeEvidence(task, objectId)
      if (isGone) toast.success(wording.t('evidence.removed'))
      else if (isGone === false) show({ text: wording.t('evidence.removeFailed') })
    },
  }
}
