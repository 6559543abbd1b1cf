import { isAndroid13Plus } from '#core/config/platform.ts'
import { currentLanguage, textsIn } from '#core/language/language.ts'
import { copyText } from '#core/page/copy-text.ts'
import { cleanBotText } from '#lib/messages/assistant-markers.ts'
import { bottomClearance } from '#ui/bottom-clearance.ts'
import { toast } from '#ui/toast.ts'

/** A new toast takes the place of the last. */
const TOAST = { id: 'message-copied', position: 'bottom-center' } as const

/** Copies a message as it is shown, and says so. */
export async function copyMessageText(
  text: string,
  senderId: string | null | undefined,
): Promise<void> {
  const t = textsIn(currentLanguage(), 'chat')
  const isCopied = await copyText(cleanBotText(text, senderId))
  if (isCopied && isAndroid13Plus()) return
  bottomClearance.measure()
  if (isCopied) toast.success(t('actions.copied'), TOAST)
  else toast.error(t('actions.copyFailed'), TOAST)
}
