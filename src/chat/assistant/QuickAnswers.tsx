import { useTranslation } from 'react-i18next'
import type { ChatMessage } from '#core/records/message.ts'
import { isBotUserId } from '#lib/messages/bot-ids.ts'
import { useOutboxEntries } from '#realtime/outbox/page-outbox-store.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { senderIdOf } from '../message/bubble-facts.ts'
import { isAssistantConfirmationPrompt } from './confirmation-prompt.ts'

/** The words that the assistants understand, whatever the language of the page. */
const FAMILY_WORDS = { confirm: 'تایید', cancel: 'انصراف' }
const PRACTITIONER_WORDS = { confirm: 'بله', cancel: 'نه' }

interface QuickAnswersProps {
  conversationId: string
  messages: readonly ChatMessage[]
  isPractitionerAssistant: boolean
  onSend: (text: string, isForNow: boolean) => void
}

/** Answers to an assistant that waits for a yes or no, until something newer is said. */
export function QuickAnswers(props: QuickAnswersProps) {
  const { conversationId, messages, isPractitionerAssistant, onSend } = props
  const { t } = useTranslation('chat')
  const { t: common } = useTranslation()
  const unsent = useOutboxEntries(conversationId)
  const newest = messages[messages.length - 1]
  const isAsked =
    newest && isBotUserId(senderIdOf(newest)) && isAssistantConfirmationPrompt(newest.text)
  const words = isPractitionerAssistant ? PRACTITIONER_WORDS : FAMILY_WORDS
  // An answer must not be given twice, and one that nobody has confirmed may have arrived.
  const isAnswered = unsent.some(
    ({ status, failureKind, text }) =>
      status !== 'failed' || (failureKind === 'transport' && Object.values(words).includes(text)),
  )
  if (!isAsked) return null
  return (
    <fieldset
      // What was sent leaves the outbox a moment before the list shows it: other buttons must come then,
      // or the second half of a double tap would answer again.
      key={String(isAnswered)}
      aria-label={t('window.pendingAction')}
      className="flex flex-none flex-wrap items-center gap-2 border-t border-hairline px-gutter py-2"
    >
      <span className="me-auto text-small text-text-secondary">{t('window.pendingAction')}</span>
      <AppButton
        size="sm"
        busy={false}
        disabled={isAnswered}
        onClick={() => onSend(words.cancel, true)}
      >
        {common('actions.cancel')}
      </AppButton>
      <AppButton
        size="sm"
        variant="brand"
        busy={false}
        disabled={isAnswered}
        onClick={() => onSend(words.confirm, true)}
      >
        {common('actions.confirm')}
      </AppButton>
    </fieldset>
  )
}
