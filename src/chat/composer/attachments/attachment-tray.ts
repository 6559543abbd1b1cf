import { currentLanguage, textsIn } from '#core/language/language.ts'
import { localizeDigits } from '#ui/time/format.ts'
import { toast } from '#ui/toast.ts'
import { changeUnsent, releasePreviews, unsentIn } from '../unsent-messages.ts'
import { fileForAssistant, type PendingAttachment, readAttachments } from './pending-attachments.ts'

const NONE: readonly PendingAttachment[] = []

function withPreview(attachment: PendingAttachment): PendingAttachment {
  if (attachment.kind === 'file') return attachment
  return { ...attachment, previewUrl: URL.createObjectURL(attachment.file) }
}

function tellTooLarge(files: readonly string[]): void {
  const language = currentLanguage()
  toast.error(
    textsIn(language, 'chat')('composer.toastOversized', {
      count: files.length,
      num: localizeDigits(files.length, language),
      files: files.join(', '),
    }),
  )
}

/** Puts files to the next message. The assistant takes only one. */
export function addAttachments(
  conversationId: string,
  files: readonly File[],
  isForAssistant: boolean,
): void {
  if (files.length === 0) return
  const chosen = isForAssistant ? fileForAssistant(files) : undefined
  if (isForAssistant && !chosen) {
    toast.error(textsIn(currentLanguage(), 'chat')('composer.botAttachTypes'))
    return
  }
  const before = unsentIn(conversationId).attachments
  const kept = chosen ? NONE : before
  const { added, tooLarge } = readAttachments(chosen ? [chosen] : files, kept, Date.now())
  if (chosen) releasePreviews(before)
  changeUnsent(conversationId, { attachments: [...kept, ...added.map(withPreview)] })
  if (tooLarge.length > 0) tellTooLarge(tooLarge)
}

export function removeAttachment(conversationId: string, id: string): void {
  const before = unsentIn(conversationId).attachments
  releasePreviews(before.filter((each) => each.id === id))
  changeUnsent(conversationId, { attachments: before.filter((each) => each.id !== id) })
}
