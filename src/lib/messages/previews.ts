import { lookUp } from '../look-up.ts'
import { callChipPreviewLabel } from './call-chip.ts'

/** What services write, in English only, wherever a message has no words of its own. */
const IN_PERSIAN = {
  'Group created': 'گروه ساخته شد',
  'Member added': 'عضو تازه اضافه شد',
  'Member left': 'یک عضو خارج شد',
  'Member removed': 'یک عضو حذف شد',
  'Voice call': 'تماس صوتی',
  'Video call': 'تماس تصویری',
  Call: 'تماس',
  'Missed voice call': 'تماس صوتی بی‌پاسخ',
  'Missed video call': 'تماس تصویری بی‌پاسخ',
  'Missed call': 'تماس بی‌پاسخ',
  Attachment: 'پیوست',
}

/** The service worker's own, for a push without words. */
const OF_WORKER = {
  'New Message': 'پیام تازه',
  'You have a new message': 'پیام تازه‌ای دارید',
}

/** What notifications say, by its English wording; empty where that is the person's language. */
export const notificationTextsIn = (language: string): Readonly<Record<string, string>> =>
  language === 'fa' ? { ...IN_PERSIAN, ...OF_WORKER } : {}

/**
 * The beginning of a message, as a service gives it, in the language of whoever reads it. It does not tell
 * such a text from the same one that somebody has written.
 */
export function previewIn(language: string, preview: string): string {
  const text = callChipPreviewLabel(preview) ?? preview
  return (language === 'fa' && lookUp(IN_PERSIAN, text)) || text
}
