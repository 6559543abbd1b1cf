import { type EvidenceKind, evidenceKinds } from './records.ts'

const MIB = 1024 * 1024

export const maxEvidencePerItem = 5
export const maxEvidenceVideoSeconds = 120

/** What the attachments service takes as evidence. */
export const CARE_EVIDENCE_KINDS: Record<
  EvidenceKind,
  { mimeTypes: string[]; extensions: string[]; maxBytes: number }
> = {
  image: {
    mimeTypes: ['image/jpeg', 'image/png', 'image/webp', 'image/heic', 'image/heif'],
    extensions: ['jpg', 'jpeg', 'png', 'webp', 'heic', 'heif'],
    maxBytes: 10 * MIB,
  },
  video: {
    mimeTypes: ['video/mp4', 'video/quicktime'],
    extensions: ['mp4', 'mov'],
    maxBytes: 100 * MIB,
  },
  audio: {
    mimeTypes: ['audio/mp4', 'audio/x-m4a', 'audio/m4a', 'audio/aac', 'audio/ogg'],
    extensions: ['m4a', 'aac', 'ogg'],
    maxBytes: 20 * MIB,
  },
}

export const evidenceAccept = evidenceKinds
  .flatMap((kind) => CARE_EVIDENCE_KINDS[kind].mimeTypes)
  .join(',')

export type EvidenceRefusal =
  | { reason: 'tooMany'; max: number }
  | { reason: 'type' }
  | { reason: 'tooLarge'; kind: EvidenceKind; maxMb: number }
  | { reason: 'tooLong'; maxSeconds: number }

/** Phones hand over some files without a type, or with one of their own: then the name tells. */
export function evidenceKindOf({ type, name }: Pick<File, 'type' | 'name'>): EvidenceKind | null {
  const listing = (list: 'mimeTypes' | 'extensions', word: string) =>
    evidenceKinds.find((kind) => CARE_EVIDENCE_KINDS[kind][list].includes(word.toLowerCase()))
  const extension = name.slice(name.lastIndexOf('.') + 1)
  return listing('mimeTypes', type) ?? listing('extensions', extension) ?? null
}

/** Null for a file that may be sent. The service judges a video whose length is not known here. */
export function checkEvidenceFile(
  file: Pick<File, 'type' | 'name' | 'size'>,
  countSoFar: number,
  durationSeconds: number | null = null,
): EvidenceRefusal | null {
  if (countSoFar >= maxEvidencePerItem) return { reason: 'tooMany', max: maxEvidencePerItem }
  const kind = evidenceKindOf(file)
  if (!kind) return { reason: 'type' }
  const { maxBytes } = CARE_EVIDENCE_KINDS[kind]
  if (file.size > maxBytes) return { reason: 'tooLarge', kind, maxMb: maxBytes / MIB }
  if (kind === 'video' && (durationSeconds ?? 0) > maxEvidenceVideoSeconds) {
    return { reason: 'tooLong', maxSeconds: maxEvidenceVideoSeconds }
  }
  return null
}
