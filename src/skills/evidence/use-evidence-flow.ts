/*
 * Leads one file at a time from the picker to the service and keeps the list of pieces shown
 * meanwhile. `add` opens the choice of a source, `open` the picker, and `picked` checks the file
 * and parks it in `pending`; only `confirm` hands it to the write. The write and its progress are
 * both found by `itemId`. `pieces` is a local copy that changes at once after a save or a removal,
 * until the next read replaces it.
 */
import { useEffect, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { holdPage } from '#core/page/hold-page.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { toast } from '#ui/toast.ts'
import { type FileSource, useFilePicker } from '#ui/use-file-picker.ts'
import { useWrite } from '#ui/use-write.ts'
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
import { readPathAgain } from '../growth/keys.ts'
import { failureText, isFileRefused, refusalText } from './problems.ts'
import {
  EvidenceError,
  type EvidenceTask,
  type EvidenceToSend,
  sendingEvidence,
  useTransfers,
} from './transfers.ts'

/**
 * `capture` asks the device for its rear camera; the gallery leaves it out, so that stored files
 * can be chosen.
 */
export const evidenceSources = [
  { key: 'camera', source: { accept: 'image/*', capture: 'environment' } },
  { key: 'video', source: { accept: 'video/*', capture: 'environment' } },
  { key: 'gallery', source: { accept: evidenceAccept } },
] as const

interface EvidenceFlowOptions extends EvidenceTask {
  /** The task's pieces, as last read. */
  evidence: EvidencePiece[]
  /** The panel shows a problem itself; without it a toast does. */
  isPanelOpen: boolean
}

export type EvidenceFlow = ReturnType<typeof useEvidenceFlow>

/** The evidence of one task. Called once for it, so that camera button and panel show the same upload. */
export function useEvidenceFlow({ evidence, isPanelOpen, ...task }: EvidenceFlowOptions) {
  const { itemId } = task
  const wording = useGrowthText()
  const { t: common } = useTranslation()
  const pct = useTransfers((all) => all.get(itemId))
  const [choosing, setChoosing] = useState(false)
  const [pending, setPending] = useState<File | null>(null)
  const [refusal, setRefusal] = useState<string | null>(null)
  // What the camera has just taken is kept nowhere else.
  useEffect(() => (pending ? holdPage() : undefined), [pending])
  const { openFilePicker, fieldProps } = useFilePicker(([file]) => void picked(file))

  const [read, setRead] = useState(evidence)
  const [pieces, setPieces] = useState(evidence)
  // Compared by identity: an array made anew with the same content also counts as a new read and
  // replaces the local changes. Setting state while rendering makes React render again before the
  // old list is shown.
  if (read !== evidence) {
    setRead(evidence)
    setPieces(evidence)
  }
  const drop = (objectId: string) =>
    setPieces((all) => all.filter((piece) => piece.objectId !== objectId))

  const sending = useWrite<EvidencePiece, EvidenceToSend>(`evidence of ${itemId}`, {
    failed(failure) {
      if (!(failure instanceof EvidenceError)) return common('upload.failed.server')
      const { upload, kind } = failure
      // The label may be empty; `filter(Boolean)` then leaves no trailing space.
      const text = failureText(wording, common, upload, kind)
      return [text, uploadRefLabel(common, upload)].filter(Boolean).join(' ')
    },
    onSaved({ result }) {
      // Dropped before it is added, since a read may have brought the same piece already: it then
      // stands in the list once, at the end.
      drop(result.objectId)
      setPieces((all) => [...all, result])
      toast.success(wording.t('evidence.attached'))
    },
  })
  const failure = sending.hasFailed ? sending.problem : null

  // Nobody watches a long upload, and its card may have been scrolled out of view.
  const toldFailure = useRef(failure)
  // Tells only the change from no failure to one. A failure that was there at mounting is not
  // told, and one that came while the panel was open is not told again when the panel closes.
  useEffect(() => {
    if (failure && !toldFailure.current && !isPanelOpen) toast.error(failure)
    toldFailure.current = failure
  }, [failure, isPanelOpen])

  async function picked(file: File): Promise<void> {
    // Taken before the wait: reading a video's duration takes time, and a file must not become
    // `pending` for someone who has signed in since.
    const isSamePerson = samePersonCheck()
    const seconds = evidenceKindOf(file) === 'video' ? await videoDurationOf(file) : null
    if (!isSamePerson()) return
    const refused = checkEvidenceFile(file, pieces.length, seconds)
    if (!refused) return setPending(file)
    const text = refusalText(wording, refused)
    setRefusal(text)
    if (!isPanelOpen) toast.error(text)
  }

  return {
    task,
    pieces,
    /** While a file is on its way, or may be. */
    isSending: sending.isStill,
    pct,
    failure,
    problem: failure ?? refusal,
    choosing,
    pending,
    fieldProps,
    full: pieces.length >= maxEvidencePerItem,

    add(): void {
      // Everything needed from the failed write is read before `discard`. After a lost connection
      // the same file becomes `pending` again; after a refused file the choice of a source opens
      // instead.
      const { failure, carries } = sending
      const isRefused = failure instanceof EvidenceError && isFileRefused(failure.upload)
      // What the camera has taken is kept nowhere else: what was not sent is offered again.
      const unsent = sending.hasFailed && !isRefused && carries
      sending.discard()
      setRefusal(null)
      if (unsent) setPending(unsent.file)
      else setChoosing(true)
    },
    closeChoose: () => setChoosing(false),
    open(source: FileSource): void {
      setChoosing(false)
      // Called without any wait before it, because browsers open a file picker only in answer to a
      // user's action.
      openFilePicker(source)
    },
    discard: () => setPending(null),

    confirm(): void {
      const kind = pending && evidenceKindOf(pending)
      // `pending` keeps its value within this call, so the file can still be sent below. A file
      // without a kind is let go unsent.
      setPending(null)
      if (!kind) return
      const one = sendingEvidence(task, { file: pending, kind })
      void sending.write({ ...one, refresh: readPathAgain })
    },

    onRemoved(objectId: string): void {
      drop(objectId)
      void readPathAgain()
    },
  }
}
