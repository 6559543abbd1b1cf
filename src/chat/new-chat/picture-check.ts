import { conversationAssetMaxBytes } from '#uploads/page-uploads.ts'

/** What the device offers for such a picture. */
export const PICTURES = { key: 'picture', accept: 'image/*', multiple: false } as const

/** What stands against a file as the picture of a group, if anything. */
export function pictureFault({ type, size }: File): 'notAnImage' | 'tooLarge' | null {
  if (!type.startsWith('image/')) return 'notAnImage'
  return size > conversationAssetMaxBytes ? 'tooLarge' : null
}
