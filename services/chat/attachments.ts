import { fileKind, listOf, optional, record, text, wholeNumber } from '../ground/fields.ts'

const bytes = wholeNumber(0, 2 ** 40)
const pixels = optional(wholeNumber(1, 100_000))

/** What clients send with a message; they get it back in another form. */
export const sentAttachments = listOf(
  record({
    kind: fileKind,
    meta: record({
      ref: text(),
      fileId: text(),
      mime: text(),
      size: bytes,
      files: listOf(text(), 1),
      fileType: fileKind,
      width: pixels,
      height: pixels,
      thumbnail: optional(text()),
      durationMs: optional(bytes),
      durationSec: optional((value) => Number(value)),
    }),
  }),
  20,
)

type SentAttachment = ReturnType<typeof sentAttachments>[number]

export interface Attachment {
  kind: string
  ref: string
  fileId: string
  name?: string
  size: number
  mime: string
  durationMs?: number
  width?: number
  height?: number
  thumbnailRef?: string
}

export function received({ kind, meta }: SentAttachment): Attachment {
  const { ref, fileId, mime, size, files, width, height, thumbnail, durationMs } = meta
  return {
    kind,
    ref,
    fileId,
    name: files[0],
    size,
    mime,
    durationMs,
    width,
    height,
    thumbnailRef: thumbnail,
  }
}
