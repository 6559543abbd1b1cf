/*
 * Puts together the inside of one bubble: the quoted message, the text, client chips, a page card,
 * the attachments and the foot. BubbleBody first works out which of these the message has, then
 * builds the paragraph and the time once, because each has two possible places. The time stands
 * beside the text if nothing follows it, and otherwise in the foot. The text of a bot's voice
 * answer moves below the attachments, folded away in SpokenText. Attachments and foot are drawn by
 * the functions further down in this module.
 */
import { type ReactNode, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { featureFlags } from '#core/config/feature-flags.ts'
import type { ChatMessage, MessageAttachment } from '#core/records/message.ts'
import { extractOpenPageTarget } from '#lib/messages/assistant-markers.ts'
import { pageCardFor } from '#lib/messages/assistant-pages.ts'
import { localizeDigits } from '#ui/time/format.ts'
import type { MediaType } from '#ui/url-modal.ts'
import { ClientMarkerChips, useMarkedClients } from '../../assistant/ClientMarkerChips.tsx'
import { PageMarkerCard } from '../../assistant/PageMarkerCard.tsx'
import { AttachmentDownloadLink } from '../../media/AttachmentDownloadLink.tsx'
import { AttachmentView } from '../../media/AttachmentView.tsx'
import { attachmentFileName, isVoiceLike } from '../../media/attachment-facts.ts'
import { answerFacts } from '../bubble-facts.ts'
import type { OrdinaryMessageProps } from '../message-bubble-props.ts'
import { renderMentionChips } from '../text/MentionChips.tsx'
import { MessageText } from '../text/MessageText.tsx'
import type { MentionMember } from '../text/mentions.ts'
import { BubbleTime } from './BubbleTime.tsx'
import { ReadTicks } from './ReadTicks.tsx'
import { ReplyPreview } from './ReplyPreview.tsx'

/**
 * One shared array, so that the fallback is the same object at every drawing.
 */
const NOBODY: readonly MentionMember[] = []

/** All that lies inside a bubble. */
export function BubbleBody(props: OrdinaryMessageProps) {
  const { message, isOwn, conversationType, selecting = false, onOpenComments } = props
  const { t } = useTranslation('chat')
  const { attachments, commentCount = 0 } = message
  const { isFromAssistant, isFromBot } = answerFacts(props)
  // One voice-like attachment is enough. This holds for bots alone: text that a person sends along
  // with a voice message stays in plain view.
  const isVoiceAnswer = isFromBot && attachments.some(isVoiceLike)
  // Reads the raw message text, not the text as shown, and only for the assistant, so the same
  // characters typed by a person bring up no card.
  const page = isFromAssistant ? extractOpenPageTarget(message.text) : null
  const pageCard = page && pageCardFor(page, featureFlags)
  // A hook has to run at every drawing, so for other senders it gets an empty text instead of
  // being skipped.
  const clients = useMarkedClients(isFromAssistant ? message.text : '')
  // The page card is not counted, because this value also tells the card that it stands alone. A
  // message with no text, files or clients but with a card shows just the card; without the card
  // it gets the cannotShow sentence.
  const isWordless = props.text === '' && attachments.length === 0 && clients.length === 0
  // A bot may offer only what this deployment or this person does not have.
  const text = isWordless && !pageCard ? t('message.cannotShow') : props.text
  // A count of zero, or no way to open the comments, means no link.
  const hasComments = onOpenComments !== undefined && commentCount > 0
  // Decides where the time goes. Whatever is drawn below the text has to be counted here, or the
  // time would end up above it, beside the paragraph.
  const hasFoot = attachments.length > 0 || hasComments || pageCard !== null || clients.length > 0
  // Rooms draw mention chips in any case, other conversations only when the prop asks for them.
  const hasChips = props.mentionChips || conversationType === 'room'

  // Becomes false for an empty text, which React draws as nothing, so both places can insert it
  // without a check of their own.
  const paragraph = text !== '' && (
    <MessageText
      text={text}
      className={isOwn ? '' : '[&_a]:text-teal'}
      drawPlain={
        hasChips
          ? (plain) =>
              renderMentionChips(
                plain,
                isOwn,
                props.mentionMembers ?? NOBODY,
                props.onOpenSenderProfile,
              )
          : undefined
      }
    />
  )
  // Ticks belong to one's own messages alone, and a missing status is shown as sent.
  const time = (
    <BubbleTime createdAt={message.createdAt} isOwn={isOwn} isEdited={message.editedAt !== null}>
      {isOwn && props.showReadIndicator && <ReadTicks status={props.readStatus ?? 'sent'} />}
    </BubbleTime>
  )
  // A voice answer has an attachment, so hasFoot is true for it and the first branch leaves the
  // paragraph out; it then appears once, in SpokenText. While messages are being selected the page
  // card is inert and the attachments get no onOpenMedia, so that a press serves the selection.
  return (
    <>
      {message.replyTo && (
        <ReplyPreview
          replyTo={message.replyTo}
          findMessage={props.findMessage}
          isOwn={isOwn}
          participants={props.participants}
          currentUserId={props.currentUserId}
        />
      )}
      {hasFoot ? (
        !isVoiceAnswer && paragraph
      ) : (
        <div className="flex flex-wrap items-end gap-x-3">
          {paragraph}
          {time}
        </div>
      )}
      {clients.length > 0 && <ClientMarkerChips clients={clients} />}
      {pageCard && (
        <PageMarkerCard
          card={pageCard}
          messageId={message._id}
          isAlone={isWordless}
          isInert={selecting}
        />
      )}
      <BubbleAttachments
        attachments={attachments}
        isOwn={isOwn}
        autoPlay={isFromBot && Boolean(props.animateOnMount)}
        onOpenMedia={selecting ? undefined : props.onOpenMedia}
      />
      {isVoiceAnswer && text !== '' && <SpokenText>{paragraph}</SpokenText>}
      {hasFoot && (
        <BubbleFoot message={message} isOwn={isOwn} onOpenComments={onOpenComments}>
          {time}
        </BubbleFoot>
      )}
    </>
  )
}

/** What a bot's voice says, for who would rather read it. */
function SpokenText({ children }: { children: ReactNode }) {
  const { t } = useTranslation('chat')
  // Folded at first, and each bubble remembers its own state for as long as it stays mounted.
  const [isShown, setShown] = useState(false)
  return (
    <>
      <button
        type="button"
        aria-expanded={isShown}
        onClick={() => setShown(!isShown)}
        className="qu-hit text-caption font-semibold leading-6 text-teal"
      >
        {t(isShown ? 'voice.hideText' : 'voice.showText')}
      </button>
      {isShown && children}
    </>
  )
}

interface BubbleAttachmentsProps {
  attachments: readonly MessageAttachment[]
  isOwn: boolean
  autoPlay: boolean
  onOpenMedia?: (address: string, type: MediaType, fileId?: string | null) => void
}

/** Pictures reach nearer to the edge than text does. */
function placeOf(attachment: MessageAttachment): string {
  // Has to come before the test of the kind: voice keeps its narrow margins whatever kind it
  // carries.
  if (isVoiceLike(attachment)) return '-mx-1 my-0.5'
  const isPicture = attachment.kind === 'image' || attachment.kind === 'video'
  return isPicture ? '-mx-2.5 mb-1 mt-1.5 first:-mt-1' : 'my-1'
}

/**
 * Passes each attachment to its view and adds the fileId to what the view reports, so the opener
 * gets address, type and id together.
 */
function BubbleAttachments({ attachments, isOwn, autoPlay, onOpenMedia }: BubbleAttachmentsProps) {
  return attachments.map((attachment, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: a message never changes their order.
    <div key={index} className={placeOf(attachment)}>
      <AttachmentView
        attachment={attachment}
        isOwn={isOwn}
        autoPlay={autoPlay}
        onPreviewClick={(address, type) => onOpenMedia?.(address, type, attachment.meta.fileId)}
      />
    </div>
  ))
}

interface BubbleFootProps {
  message: ChatMessage
  isOwn: boolean
  onOpenComments?: (messageId: string) => void
  /** The time. */
  children: ReactNode
}

/** The foot of a bubble: the files to download, the comments to read, and the time. */
function BubbleFoot({ message, isOwn, onOpenComments, children }: BubbleFootProps) {
  const { t, i18n } = useTranslation('chat')
  // A message without a comment count is treated as having none, which hides the link below.
  const { attachments, commentCount: count = 0 } = message
  // Voice gets no download link. A message with nothing but voice still has a foot, which then
  // holds the time and perhaps the comments.
  const files = attachments.filter((attachment) => !isVoiceLike(attachment))
  const colour = isOwn ? 'text-on-dark' : 'text-teal'
  // The comment label takes the number twice: count lets i18next choose the plural form, while num
  // is the same number in the digits of the language.
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-0.5">
      {files.map((attachment, index) => (
        <AttachmentDownloadLink
          // biome-ignore lint/suspicious/noArrayIndexKey: a message never changes their order.
          key={index}
          attachment={attachment}
          fileName={attachmentFileName(attachment) || 'file'}
          className={colour}
        />
      ))}
      {onOpenComments && count > 0 && (
        <button
          type="button"
          onClick={() => onOpenComments(message._id)}
          className={`qu-hit text-caption font-semibold leading-6 ${colour}`}
        >
          {t('message.comments', { count, num: localizeDigits(count, i18n.language) })}
        </button>
      )}
      {children}
    </div>
  )
}
