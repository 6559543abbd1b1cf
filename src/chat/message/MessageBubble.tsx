import { memo } from 'react'
import { useTranslation } from 'react-i18next'
import { featureFlags } from '#core/config/feature-flags.ts'
import { parseCallChip } from '#lib/messages/call-chip.ts'
import { isFamilyMessageType, isHiddenFamilyMessage } from '#lib/messages/family-messages.ts'
import { formatDayMonth } from '#ui/time/format.ts'
import { DeletedMessage } from './bubble/DeletedMessage.tsx'
import { OrdinaryMessage } from './bubble/OrdinaryMessage.tsx'
import { nameOfSender, senderIdOf, shownText } from './bubble-facts.ts'
import { isSameBubble, type MessageBubbleProps } from './message-bubble-props.ts'
import { CallInviteChip } from './notices/CallInviteChip.tsx'
import { CareNotice } from './notices/CareNotice.tsx'
import { CentredNote } from './notices/CentredNote.tsx'
import { FamilyMessage } from './notices/FamilyMessage.tsx'
import { parseSystemEvent, systemEventText } from './notices/system-event.ts'

/** One message, in whichever form it takes. */
export const MessageBubble = memo(function MessageBubble(props: MessageBubbleProps) {
  const { message, isOwn, conversationId, conversationType, participants, careGroup } = props
  const { t, i18n } = useTranslation('chat')
  const { type, text } = message
  const senderName = isOwn ? t('message.you') : nameOfSender(message, participants)

  if (message.deletedAt) {
    const hasFaces = !isOwn && conversationType !== 'direct'
    return <DeletedMessage text={text} isOwn={isOwn} hasFaces={hasFaces} />
  }
  const call = parseCallChip(text)
  if (call) return <CallInviteChip invite={call} {...{ conversationId, isOwn, senderName }} />

  const event =
    type === 'system' &&
    systemEventText(parseSystemEvent(text), t, {
      currentUserId: props.currentUserId,
      nameFor: (userId) =>
        userId === senderIdOf(message)
          ? senderName
          : participants.find((person) => person.userId === userId)?.name,
      careDate: careGroup && formatDayMonth(careGroup.startsAt, i18n.language),
    })
  if (event) return <CentredNote>{event}</CentredNote>

  if (type === 'care_notify') {
    return <CareNotice text={shownText(message, t)} senderName={senderName} />
  }
  if (isFamilyMessageType(type)) {
    if (isHiddenFamilyMessage(type, featureFlags.familyMembers())) return null
    return <FamilyMessage type={type} text={text} />
  }
  return <OrdinaryMessage {...props} text={shownText(message, t)} senderName={senderName} />
}, isSameBubble)
