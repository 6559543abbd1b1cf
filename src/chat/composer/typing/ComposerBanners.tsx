import { useTranslation } from 'react-i18next'
import type { MessageComposerProps } from '../message-composer-props.ts'
import { ComposerBanner } from './ComposerBanner.tsx'

/** Which message is being corrected, or answered. */
export function ComposerBanners({
  editingMessageId,
  replyingTo,
  onCancelEdit,
  onCancelReply,
}: MessageComposerProps) {
  const { t } = useTranslation('chat')
  if (editingMessageId) {
    return (
      <ComposerBanner
        title={t('composer.editMessage')}
        closeLabel={t('composer.cancelEdit')}
        onClose={onCancelEdit}
      />
    )
  }
  if (!replyingTo) return null
  return (
    <ComposerBanner
      title={t('composer.replyingTo', { name: replyingTo.senderName })}
      text={replyingTo.text || t('message.attachment')}
      closeLabel={t('composer.cancelReply')}
      onClose={onCancelReply}
    />
  )
}
