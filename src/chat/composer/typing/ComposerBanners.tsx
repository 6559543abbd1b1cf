import { X } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { Dialled } from '#ui/text/Dialled.tsx'
import { changeUnsent, useUnsent } from '../unsent-messages.ts'

/** Which message is being corrected, or answered. */
export function ComposerBanners({ conversationId }: { conversationId: string }) {
  const { t } = useTranslation('chat')
  const { editing, replyingTo } = useUnsent(conversationId)
  if (editing) {
    return (
      <ComposerBanner
        title={t('composer.editMessage')}
        closeLabel={t('composer.cancelEdit')}
        onClose={() => changeUnsent(conversationId, { editing: null })}
      />
    )
  }
  if (!replyingTo) return null
  return (
    <ComposerBanner
      title={t('composer.replyingTo', { name: replyingTo.senderName })}
      text={replyingTo.text || t('message.attachment')}
      closeLabel={t('composer.cancelReply')}
      onClose={() => changeUnsent(conversationId, { replyingTo: null })}
    />
  )
}

interface ComposerBannerProps {
  title: string
  text?: string
  closeLabel: string
  onClose: () => void
}

/** Says what the next message is about. */
function ComposerBanner({ title, text, closeLabel, onClose }: ComposerBannerProps) {
  return (
    <div className="mb-2 flex items-center rounded-sm border-s-[3px] border-teal bg-cream-warm ps-3">
      <p className="min-w-0 flex-1 py-1 leading-tight text-text-secondary">
        <bdi className="block truncate text-caption font-bold leading-tight text-teal">{title}</bdi>
        {text && (
          <bdi className="block w-fit max-w-full truncate text-small leading-tight">
            <Dialled text={text} />
          </bdi>
        )}
      </p>
      <IconButton
        aria-label={closeLabel}
        // The field keeps the focus, and a phone its keyboard.
        onMouseDown={(event) => event.preventDefault()}
        onClick={onClose}
        className="text-text-muted"
      >
        <X aria-hidden="true" size={18} />
      </IconButton>
    </div>
  )
}
