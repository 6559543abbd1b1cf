import { type ReactNode, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { featureFlags } from '#core/config/feature-flags.ts'
import { extractOpenPageTarget } from '#lib/assistant-markers.ts'
import { pageCardFor } from '#lib/assistant-pages.ts'
import { PageMarkerCard } from '../../assistant/PageMarkerCard.tsx'
import { isVoiceLike } from '../../media/attachment-facts.ts'
import { answerFacts } from '../bubble-facts.ts'
import type { MessageBubbleProps } from '../message-bubble-props.ts'
import { renderMentionChips } from '../text/MentionChips.tsx'
import { MessageText } from '../text/MessageText.tsx'
import type { MentionMember } from '../text/mentions.ts'
import { BubbleAttachments } from './BubbleAttachments.tsx'
import { BubbleFoot } from './BubbleFoot.tsx'
import { BubbleTime } from './BubbleTime.tsx'
import { ReadTicks } from './ReadTicks.tsx'
import { ReplyPreview } from './ReplyPreview.tsx'

const NOBODY: readonly MentionMember[] = []

interface BubbleBodyProps extends MessageBubbleProps {
  /** The message as it is shown. */
  text: string
}

/** All that lies inside a bubble. */
export function BubbleBody(props: BubbleBodyProps) {
  const { message, text, isOwn, conversationType, selecting, onOpenComments } = props
  const { attachments, commentCount = 0 } = message
  const { isFromAssistant, isFromBot } = answerFacts(props)
  const isVoiceAnswer = isFromBot && attachments.some(isVoiceLike)
  const page = isFromAssistant && !selecting ? extractOpenPageTarget(message.text) : null
  const pageCard = page && pageCardFor(page, featureFlags)
  const hasComments = onOpenComments !== undefined && commentCount > 0
  const hasFoot = attachments.length > 0 || hasComments || pageCard !== null
  const hasChips = props.mentionChips || conversationType === 'room'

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
  const time = (
    <BubbleTime createdAt={message.createdAt} isOwn={isOwn} isEdited={message.editedAt !== null}>
      {isOwn && props.showReadIndicator && <ReadTicks status={props.readStatus ?? 'sent'} />}
    </BubbleTime>
  )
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
      {pageCard && <PageMarkerCard card={pageCard} messageId={message._id} />}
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
