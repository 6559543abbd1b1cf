import type { MessageAttachment } from '#core/records/message.ts'
import { withoutDirectionOverrides } from '#lib/direction-overrides.ts'
import { safeMediaUrl } from '#lib/safe-media-url.ts'

const SOUND_FILE = /\.(webm|ogg|opus|mp3|m4a)$/i

/** The widest and the tallest that a picture is drawn; the rest of it is cut off. */
const WIDEST = 1.78
const TALLEST = 0.75

/** Older messages carry an address of their own in place of a file's id. */
const carriedAddress = ({ meta }: MessageAttachment) => meta.url || meta.relativePath || ''

/** The address that a message carries itself; empty when it has none that may be used. */
export const safeCarriedAddress = (attachment: MessageAttachment) =>
  safeMediaUrl(carriedAddress(attachment))

export function isAttachmentLost(attachment: MessageAttachment): boolean {
  return !attachment.meta.fileId && !safeCarriedAddress(attachment)
}

/** The name of a file. It may be empty: an address can end in a slash. */
export function attachmentFileName(attachment: MessageAttachment): string {
  const name = attachment.meta.files?.[0]
  if (name) return name
  const address = carriedAddress(attachment)
  // Of a stored file without a name, that can be its id.
  if (!address || address === attachment.meta.fileId) return 'file'
  return withoutDirectionOverrides(address.slice(address.lastIndexOf('/') + 1))
}

/** Whether an attachment is drawn as a voice note. Pictures and videos may have a length too. */
export function isVoiceLike(attachment: MessageAttachment): boolean {
  const { kind, meta } = attachment
  if (kind === 'image' || kind === 'video') return false
  if (kind === 'voice' || kind === 'audio') return true
  if (meta.durationSec != null || meta.durationMs != null) return true
  const isSound = meta.fileType === 'audio' || SOUND_FILE.test(attachmentFileName(attachment))
  return kind === 'file' && isSound
}

/** The length in seconds; 1 when the message does not say. */
export function voiceDuration({ meta }: MessageAttachment): number {
  if (typeof meta.durationSec === 'number') return meta.durationSec
  return typeof meta.durationMs === 'number' ? meta.durationMs / 1000 : 1
}

export function pictureRatio({ meta }: MessageAttachment): number {
  if (!meta.width || !meta.height) return 4 / 3
  return Math.min(WIDEST, Math.max(TALLEST, meta.width / meta.height))
}
