import type { MessageAttachment } from '#core/records/message.ts'

/** A file that the attachments service holds. */
export interface UploadedFile {
  attachmentId: string
  /** "image", "video", "audio" or "file", unless its sender named another, such as "voice". */
  kind: string
  mime: string
  size: number
  name: string
  /** Of a picture that could be decoded. */
  width?: number
  height?: number
  thumbnailId?: string
}

export function attachmentKindForMime(mime: string): string {
  const family = mime.toLowerCase().split('/')[0] ?? ''
  return ['image', 'video', 'audio'].includes(family) ? family : 'file'
}

/** The file as a message carries it when it is sent. */
export function toMessageAttachment(file: UploadedFile): MessageAttachment {
  const { attachmentId, kind, mime, size, name, width, height, thumbnailId } = file
  return {
    kind,
    meta: {
      ref: attachmentId,
      fileId: attachmentId,
      mime,
      size,
      files: [name],
      fileType: kind,
      ...(width && { width }),
      ...(height && { height }),
      ...(thumbnailId && { thumbnail: thumbnailId }),
    },
  }
}
