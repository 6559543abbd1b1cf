import { create } from 'zustand'
import { madeFrom } from '#core/http/failure.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import type { Write } from '#core/writes/create-writes.ts'
import { toUploadStepError } from '#uploads/failures/upload-errors.ts'
import { reportUploadFailure, type UploadFailure } from '#uploads/failures/upload-failure.ts'
import { uploadEvidenceFile } from '../care-plan/evidence-files.ts'
import { evidenceApi } from '../care-plan/plan-api.ts'
import type { EvidenceKind, EvidencePiece } from '../care-plan/records.ts'
import { eventIdOf } from '../step/writes.ts'

export interface EvidenceTask {
  childRef: string
  itemId: string
}

export interface EvidenceToSend {
  file: File
  kind: EvidenceKind
}

/** The percentage of each task's newest file that is sent. A video takes minutes, and outlasts its screen. */
export const useTransfers = create<ReadonlyMap<string, number>>()(() => new Map())

onSignOut('stores', () => useTransfers.setState(new Map(), true))

/** A file could not be sent, or not become part of its task. */
export class EvidenceError extends Error {
  override name = 'EvidenceError'
  readonly upload: UploadFailure
  readonly kind: EvidenceKind

  constructor(kind: EvidenceKind, error: unknown) {
    super('The evidence was not sent')
    this.kind = kind
    this.upload = reportUploadFailure('care-evidence', error)
  }
}

async function storedPiece({ childRef, itemId }: EvidenceTask, objectId: string) {
  const pieces = await evidenceApi.list(childRef, itemId)
  return pieces.find((piece) => piece.objectId === objectId) ?? null
}

export function sendingEvidence(
  task: EvidenceTask,
  piece: EvidenceToSend,
): Write<EvidencePiece, string, EvidenceToSend> {
  const { childRef, itemId } = task
  const { file, kind } = piece
  const showProgress = (pct: number) =>
    useTransfers.setState((all) => new Map(all).set(itemId, pct), true)
  // A sign-out empties the store, and an upload that still ends must not fill it for the next person.
  const onProgress = (pct: number) => useTransfers.getState().has(itemId) && showProgress(pct)
  let objectId = ''

  return {
    carries: piece,
    // The same picture picked again is another file: it would stand there twice.
    second: 'harm',
    // A file that is stored and not attached is nobody's: until then nothing has been written.
    async known() {
      showProgress(0)
      try {
        objectId ||= (await uploadEvidenceFile(file, childRef, itemId, kind, onProgress)).objectId
        return objectId
      } catch (error) {
        throw madeFrom(error, new EvidenceError(kind, error))
      }
    },
    send: (id) =>
      evidenceApi.attach(childRef, itemId, objectId, kind, eventIdOf(id)).catch((error) => {
        throw madeFrom(error, new EvidenceError(kind, toUploadStepError('record', error)))
      }),
    find: ({ known }) => storedPiece(task, known),
  }
}

export function removingEvidence(task: EvidenceTask, objectId: string): Write<true, void, string> {
  return {
    carries: objectId,
    second: 'nothing',
    send: () => evidenceApi.remove(task.childRef, task.itemId, objectId).then(() => true as const),
    find: async () => !(await storedPiece(task, objectId)) || null,
  }
}
