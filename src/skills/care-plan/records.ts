import { fieldsOf, listOf, nonEmptyTextOrNull, oneOf, textOf } from '#lib/readers.ts'

export const evidenceKinds = ['image', 'video', 'audio'] as const
export type EvidenceKind = (typeof evidenceKinds)[number]

/** A photo, a video or a voice note with which a family shows a task. */
export interface EvidencePiece {
  /** The file's attachment id. */
  objectId: string
  kind: EvidenceKind
  uploadedAt: string
  /** When the therapist marked it as seen. */
  seenAt: string | null
}

const STATUSES = ['open', 'done', 'assigner_paused', 'assigner_disconnected'] as const

/** A task on a child's plan. */
export interface CarePlanItem {
  id: string
  origin: 'family' | 'practitioner' | 'assistant'
  nodeKey: string | null
  /** The tool of the step, from which the task was made. */
  toolId: string | null
  title: string
  instructions: string | null
  dueAt: string | null
  reminderAt: string | null
  status: (typeof STATUSES)[number]
  completion: { at: string; note: string | null } | null
  evidence: EvidencePiece[]
  createdAt: string
}

export function normaliseEvidencePiece(raw: unknown): EvidencePiece | null {
  const fields = fieldsOf(raw)
  const objectId = textOf(fields.objectId)
  const kind = oneOf(evidenceKinds, fields.kind)
  if (!objectId || !kind) return null
  return {
    objectId,
    kind,
    uploadedAt: textOf(fields.uploadedAt),
    seenAt: nonEmptyTextOrNull(fields.seenAt),
  }
}

export function normaliseCarePlanItem(raw: unknown): CarePlanItem | null {
  const fields = fieldsOf(raw)
  const id = textOf(fields.id)
  const status = oneOf(STATUSES, fields.status)
  if (!id || !status) return null
  const { at, note } = fieldsOf(fields.completion)
  return {
    id,
    origin: oneOf(['family', 'assistant'], fields.origin) ?? 'practitioner',
    nodeKey: nonEmptyTextOrNull(fields.nodeKey),
    toolId: nonEmptyTextOrNull(fields.toolId),
    title: textOf(fields.title),
    instructions: nonEmptyTextOrNull(fields.instructions),
    dueAt: nonEmptyTextOrNull(fields.dueAt),
    reminderAt: nonEmptyTextOrNull(fieldsOf(fields.reminder).at),
    status,
    completion: textOf(at) ? { at: textOf(at), note: nonEmptyTextOrNull(note) } : null,
    evidence: listOf(fields.evidence, normaliseEvidencePiece),
    createdAt: textOf(fields.createdAt),
  }
}
