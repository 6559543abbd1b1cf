import { SendHorizontal } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { SteadyButton } from '#ui/controls/SteadyButton.tsx'
import { fieldClass, roundButtonClass } from '../composer/composer-classes.ts'
import { changeComment, useUnsent } from '../composer/unsent-messages.ts'
import { textDirectionOf } from '../message/text/text-direction.ts'

interface CommentFieldProps {
  conversationId: string
  messageId: string
  onSend: (text: string) => boolean
}

/** Keeps what is written until `onSend` has taken it. */
export function CommentField({ conversationId, messageId, onSend }: CommentFieldProps) {
  const { t } = useTranslation('chat')
  const { t: common } = useTranslation()
  const text = useUnsent(conversationId).comments.get(messageId) ?? ''
  const change = (next: string) => changeComment(conversationId, messageId, next)
  return (
    <form
      onSubmit={(event) => {
        event.preventDefault()
        if (onSend(text)) change('')
      }}
      className="flex flex-none items-end gap-2 border-t border-hairline pt-3"
    >
      <div className={fieldClass}>
        <input
          value={text}
          placeholder={t('comments.placeholder')}
          aria-label={t('comments.placeholder')}
          autoComplete="off"
          enterKeyHint="send"
          dir={textDirectionOf(text)}
          onChange={({ target }) => change(target.value)}
          onKeyDown={(event) => {
            if (event.key === 'Enter' && event.shiftKey) event.preventDefault()
          }}
          className="h-tap min-w-0 flex-1 bg-transparent px-4 text-start text-body leading-tight outline-none placeholder:text-text-faint placeholder:opacity-100 focus-visible:outline-none"
        />
      </div>
      <SteadyButton
        type="submit"
        aria-label={common('actions.send')}
        title={common('actions.send')}
        disabled={text.trim() === ''}
        className={roundButtonClass}
      >
        <SendHorizontal aria-hidden="true" size={20} className="rtl:-scale-x-100" />
      </SteadyButton>
    </form>
  )
}
