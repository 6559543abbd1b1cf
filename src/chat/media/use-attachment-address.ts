import { useState } from 'react'
import type { MessageAttachment } from '#core/records/message.ts'
import { useStoredFile } from '#uploads/stored/use-attachment-url.ts'
import { safeCarriedAddress } from './attachment-facts.ts'

/** Where an attachment can be loaded from at any moment while it is shown; null until that is known. */
export function useAttachmentAddress(attachment: MessageAttachment) {
  const { url, isRefused } = useStoredFile(attachment.meta.fileId)
  const address = attachment.meta.fileId ? url : safeCarriedAddress(attachment) || null
  return { address, isRefused }
}

/**
 * Signed addresses are renewed every few minutes. What is drawn already keeps its own, or it would be
 * loaded again each time; `renew` takes the newest one and tells whether that is another.
 */
export function useSteadyAddress(newest: string | null) {
  const [kept, setKept] = useState(newest)
  if (!kept && newest) setKept(newest)
  const address = kept ?? newest
  const renew = () => {
    setKept(newest)
    return newest !== address
  }
  return [address, renew] as const
}
