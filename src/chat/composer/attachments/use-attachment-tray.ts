import { useCallback, useEffect, useRef, useState } from 'react'
import { currentLanguage, textsIn } from '#core/language/language.ts'
import { localizeDigits } from '#ui/time/format.ts'
import { toast } from '#ui/toast.ts'
import { fileForAssistant, type PendingAttachment, readAttachments } from './pending-attachments.ts'

const NONE: readonly PendingAttachment[] = []

function withPreview(attachment: PendingAttachment): PendingAttachment {
  if (attachment.kind === 'file') return attachment
  return { ...attachment, previewUrl: URL.createObjectURL(attachment.file) }
}

function releasePreviews(attachments: readonly PendingAttachment[]): void {
  for (const { previewUrl } of attachments) if (previewUrl) URL.revokeObjectURL(previewUrl)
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

/** The files that wait for the next message. The assistant takes only one. */
export function useAttachmentTray(isForAssistant: boolean) {
  const [attachments, setAttachments] = useState(NONE)
  const latest = useRef(NONE)

  const change = useCallback((next: readonly PendingAttachment[]) => {
    latest.current = next
    setAttachments(next)
  }, [])

  const add = useCallback(
    (files: readonly File[]) => {
      if (files.length === 0) return
      const chosen = isForAssistant ? fileForAssistant(files) : undefined
      if (isForAssistant && !chosen) {
        toast.error(textsIn(currentLanguage(), 'chat')('composer.botAttachTypes'))
        return
      }
      const kept = chosen ? NONE : latest.current
      const { added, tooLarge } = readAttachments(chosen ? [chosen] : files, kept, Date.now())
      if (chosen) releasePreviews(latest.current)
      change([...kept, ...added.map(withPreview)])
      if (tooLarge.length > 0) tellTooLarge(tooLarge)
    },
    [isForAssistant, change],
  )

  const remove = useCallback(
    (id: string) => {
      releasePreviews(latest.current.filter((each) => each.id === id))
      change(latest.current.filter((each) => each.id !== id))
    },
    [change],
  )

  /** Their previews live on: whoever took the files releases them. */
  const handOver = useCallback(() => change(NONE), [change])

  useEffect(() => () => releasePreviews(latest.current), [])
  return { attachments, add, remove, handOver }
}
