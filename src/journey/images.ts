import { useState } from 'react'
import { childRefFor } from '#account/child/records.ts'
import { FileTooLargeError } from '#uploads/failures/upload-errors.ts'
import { uploadUnchanged } from '#uploads/page-uploads.ts'
import { useSteadyAttachmentUrl } from '#uploads/stored/use-attachment-url.ts'

export const maxJourneyImageBytes = 10 * 1024 * 1024

export class JourneyImageTooLargeError extends FileTooLargeError {
  override name = 'JourneyImageTooLargeError'
}

/**
 * Stores a photo of a child or of a medicine; its id is what the journey service calls a `photoRef`.
 * It is not made smaller, as the small print on a box must stay legible.
 */
export async function uploadJourneyImage(
  file: File,
  personId: string,
): Promise<{ attachmentId: string }> {
  if (file.size > maxJourneyImageBytes) throw new JourneyImageTooLargeError()
  // Some cameras hand over their pictures without a type.
  const picture = file.type ? file : new File([file], file.name, { type: 'image/jpeg' })
  const options = { conversationId: childRefFor(personId), kind: 'image' }
  const { attachmentId } = await uploadUnchanged(picture, options)
  return { attachmentId }
}

/** Where a photo can be loaded from. Null until that is known, and never another photo's address. */
export function useJourneyImageUrl(photoRef: string | null | undefined): string | null {
  return useSteadyAttachmentUrl(photoRef)
}

/**
 * Whether a picture did not arrive. A browser never asks for it again, so the failure holds until the photos
 * are read again: whoever leaves the picture out meanwhile then draws it anew, from an address that works.
 */
export function useLoadFailure(photoRef: string | undefined, readAt: number) {
  const attempt = `${readAt}/${photoRef}`
  const [failed, setFailed] = useState<string>()
  return [failed === attempt, () => setFailed(attempt)] as const
}
