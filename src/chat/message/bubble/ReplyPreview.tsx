/*
 * Draws the strip that quotes an answered message, which it looks up by id through `findMessage`.
 * Without that function or without a match nothing is drawn. A deleted message leaves only a note,
 * with neither sender nor text; otherwise the strip shows the name and one truncated line.
 */
import { useTranslation } from 'react-i18next'
import type { ConversationParticipant } from '#core/records/conversation.ts'
import { cleanBotText } from '#lib/messages/assistant-markers.ts'
import { Dialled } from '#ui/text/Dialled.tsx'
import { nameOfSender, senderIdOf } from '../bubble-facts.ts'
import type { MessageBubbleProps } from '../message-bubble-props.ts'

interface ReplyPreviewProps {
  replyTo: string
  findMessage: MessageBubbleProps['findMessage']
  isOwn: boolean
  participants: readonly ConversationParticipant[]
  currentUserId: string | null | undefined
}

/** A strip with the message that this one answers, as long as that one is loaded. */
export function ReplyPreview({
  replyTo,
  findMessage,
  isOwn,
  participants,
  currentUserId,
}: ReplyPreviewProps) {
  const { t } = useTranslation('chat')
  const message = findMessage?.(replyTo)
  if (!message) return null
  // Serves the name and `cleanBotText` alike. Where the cleaned text is empty, the word for an
  // attachment stands in.
  const senderId = senderIdOf(message)
  // The missing sender must be settled first: with `senderId` and `currentUserId` both undefined,
  // the comparison below would hold and call an unknown sender "you".
  const nameOf = () => {
    if (!senderId) return t('message.unknownSender')
    return senderId === currentUserId ? t('message.you') : nameOfSender(message, participants)
  }
  return (
    <div
      className={`-mx-1.5 mb-1.5 mt-0.5 rounded-sm border-s-[3px] px-2.5 pb-[0.3125rem] pt-1 leading-tight ${
        isOwn ? 'border-honey bg-own-well' : 'border-teal bg-cream-warm text-text-secondary'
      }`}
    >
      {message.deletedAt ? (
        <i className="block truncate text-small">{t('message.deleted')}</i>
      ) : (
        <>
          <bdi
            className={`block truncate text-caption font-bold leading-tight ${isOwn ? 'text-own-seen' : 'text-teal'}`}
          >
            {nameOf()}
          </bdi>
          <bdi className="block truncate text-small leading-tight">
            <Dialled text={cleanBotText(message.text, senderId) || t('message.attachment')} />
          </bdi>
        </>
      )}
    </div>
  )
}
