import { create } from 'zustand'
import { holdPage } from '#core/page/hold-page.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { toUploadStepError } from '#uploads/failures/upload-errors.ts'
import { reportUploadFailure, type UploadFailure } from '#uploads/failures/upload-failure.ts'
import { checkedWrite } from '../api/checked-write.ts'
import { uploadEvidenceFile } from '../care-plan/evidence-files.ts'
import { evidenceApi } from '../care-plan/plan-api.ts'
import type { EvidenceKind, EvidencePiece } from '../care-plan/records.ts'
import type { EvidenceProblem } from './problems.ts'

export interface EvidenceTask {
  childRef: string
  itemId: string
}

interface Transfer {
  /** How much of a file has gone, while one is being sent. */
  pct?: number
  /** Of the newest file, once it is stored. */
  objectId?: string
  problem?: EvidenceProblem
}

/** By task. A video takes minutes: the family moves on, and finds it on the task's next card. */
export const useTransfers = create<ReadonlyMap<string, Transfer>>()(() => new Map())

function change(itemId: string, part: Transfer): void {
  useTransfers.setState((all) => new Map(all).set(itemId, { ...all.get(itemId), ...part }), true)
}

export const setEvidenceProblem = (itemId: string, problem?: EvidenceProblem) =>
  change(itemId, { problem })

onSignOut('stores', () => useTransfers.setState(new Map(), true))

/** How a task's card hears what became of a file, even of one that an earlier card has sent. */
interface Watcher {
  onPieces(changed: (pieces: EvidencePiece[]) => EvidencePiece[]): void
  onChanged(): void
}

const watchers = new Map<Watcher, string>()

export function watchEvidence(itemId: string, watcher: Watcher): () => void {
  watchers.set(watcher, itemId)
  return () => void watchers.delete(watcher)
}

/** Also after a failure: the read that follows shows what has really arrived. */
function tell(itemId: string, changed?: Parameters<Watcher['onPieces']>[0]): void {
  for (const [watcher, watched] of watchers) {
    if (watched !== itemId) continue
    if (changed) watcher.onPieces(changed)
    watcher.onChanged()
  }
}

const without = (pieces: EvidencePiece[], objectId: string) =>
  pieces.filter((piece) => piece.objectId !== objectId)

async function storedPiece({ childRef, itemId }: EvidenceTask, objectId: string) {
  const pieces = await evidenceApi.list(childRef, itemId)
  return pieces.find((piece) => piece.objectId === objectId) ?? null
}

/** Null when whoever sent it has signed out. */
export async function sendEvidence(
  task: EvidenceTask,
  file: File,
  kind: EvidenceKind,
): Promise<'sent' | UploadFailure | null> {
  const { childRef, itemId } = task
  const isSamePerson = samePersonCheck()
  // Beyond the upload's own hold: a file that is stored and not yet attached is nobody's.
  const release = holdPage()
  change(itemId, { pct: 0, objectId: undefined, problem: undefined })
  try {
    const { objectId } = await uploadEvidenceFile(file, childRef, itemId, kind, (pct) => {
      if (useTransfers.getState().get(itemId)?.pct !== undefined) change(itemId, { pct })
    })
    if (!isSamePerson()) return null
    change(itemId, { objectId })
    const outcome = await checkedWrite(
      { isInDoubt: false, isSamePerson },
      () => evidenceApi.attach(childRef, itemId, objectId, kind),
      () => storedPiece(task, objectId),
    )
    if (!isSamePerson()) return null
    if (outcome.kind !== 'saved') throw toUploadStepError('record', outcome.failure)
    tell(itemId, (pieces) => [...without(pieces, objectId), outcome.result])
    return 'sent'
  } catch (error) {
    if (!isSamePerson()) return null
    const failure = reportUploadFailure('care-evidence', error)
    if (failure.step === 'record') tell(itemId)
    return failure
  } finally {
    release()
    if (isSamePerson()) change(itemId, { pct: undefined })
  }
}

/** Whether it is gone; null when whoever asked has signed out. */
export async function removeEvidence(
  task: EvidenceTask,
  objectId: string,
): Promise<boolean | null> {
  const isSamePerson = samePersonCheck()
  const remove = () => evidenceApi.remove(task.childRef, task.itemId, objectId).then(() => true)
  const { kind } = await checkedWrite({ isInDoubt: false, isSamePerson }, remove, async () => {
    // Off the task, its file may still be stored, and no button is left that would delete it.
    const isLeft = await storedPiece(task, objectId)
    return isLeft || !isSamePerson() ? null : remove()
  })
  if (!isSamePerson()) return null
  const isGone = kind === 'saved'
  tell(task.itemId, isGone ? (pieces) => without(pieces, objectId) : undefined)
  return isGone
}
