import i18next from 'i18next'
import { chatTexts } from '#realtime/operations/chat-texts.ts'
import { toast } from '#ui/toast.ts'
import { messageExcerpt } from '../comments/message-excerpt.ts'
import { copyMessageText } from '../message/actions/copy-message-text.ts'
import '../texts.ts'

/** Tells a writer that nobody can send these words any more, and leaves them to be copied. */
export function tellOfEnd(written: readonly string[]): void {
  const words = written.filter((each) => each.trim()).join('\n\n')
  toast.warning(chatTexts()('composer.ended'), {
    description: messageExcerpt({ text: words }),
    duration: Number.POSITIVE_INFINITY,
    action: words
      ? {
          label: i18next.t('actions.copy'),
          onClick(event) {
            // Stays: the copy may fail, and these are the last of the words.
            event.preventDefault()
            void copyMessageText(words, null)
          },
        }
      : undefined,
  })
}
