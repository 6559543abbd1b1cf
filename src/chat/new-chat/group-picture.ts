import { currentLanguage, textsIn } from '#core/language/language.ts'
import { notDoneError } from '#realtime/operations/chat-errors.ts'
import { localizeDigits } from '#ui/time/format.ts'
import {
  bytesToMegabytes,
  reportUploadFailure,
  uploadFailureText,
} from '#uploads/failures/upload-failure.ts'
import { conversationAssetMaxBytes, uploadConversationAsset } from '#uploads/page-uploads.ts'

/** What stands against a file as the picture of a group, if anything. */
export function pictureFault({ type, size }: File): 'notAnImage' | 'tooLarge' | null {
  if (!type.startsWith('image/')) return 'notAnImage'
  return size > conversationAssetMaxBytes ? 'tooLarge' : null
}

/** Fails with words that can be shown, as every other change of a group does. */
export async function uploadGroupPicture(
  file: File,
  conversationId: string,
  slot: 'avatar' | 'cover',
): Promise<string> {
  try {
    return await uploadConversationAsset(file, conversationId, slot)
  } catch (error) {
    const { cause } = reportUploadFailure(`group-${slot}`, error)
    const mb = localizeDigits(bytesToMegabytes(conversationAssetMaxBytes), currentLanguage())
    const text = uploadFailureText(textsIn(currentLanguage(), 'common'), cause, {}, { mb })
    throw notDoneError(text, `picture not uploaded: ${cause}`)
  }
}
