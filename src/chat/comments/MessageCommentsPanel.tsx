import { MessageSquareText } from 'lucide-react'
import { useEffect } from 'react'
import { useTranslation } from 'react-i18next'
import type { ConversationParticipant } from '#core/records/conversation.ts'
import type { ChatMessage } from '#core/records/message.ts'
import { Sheet, SheetContent, SheetDescription, SheetTitle } from '#ui/overlays/Sheet.tsx'
import { Dialled } from '#ui/text/Dialled.tsx'
import { endComment } from '../composer/unsent-ends.ts'
import { CommentField } from './CommentField.tsx'
import { CommentList } from './CommentList.tsx'
import { messageExcerpt } from './message-excerpt.ts'
import { useCommentThread } from './use-comment-thread.ts'

interface MessageCommentsPanelProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  conversationId: string
  /** Empty when there is none. */
  messageId: string
  participants: readonly ConversationParticipant[]
  /** The message that is spoken about, if it is loaded. */
  originalMessage: ChatMessage | undefined
  mayComment: boolean
}

/** What people say about one message of a group. */
export function MessageCommentsPanel(props: MessageCommentsPanelProps) {
  const { open, onOpenChange, conversationId, messageId, participants, originalMessage } = props
  const isDeleted = Boolean(originalMessage?.deletedAt)
  const { t } = useTranslation('chat')
  const thread = useCommentThread(open, conversationId, messageId)
  useEffect(() => {
    if (isDeleted) endComment(conversationId, messageId)
  }, [isDeleted, conversationId, messageId])
  return (
    <Sheet open={open} onOpenChange={onOpenChange}>
      <SheetContent className="bottom-[var(--qu-keyboard)] flex w-full flex-col small:max-w-[26rem]">
        <div className="flex flex-none flex-col items-start border-b border-hairline pb-3 pe-tap">
          <SheetTitle className="flex items-center gap-2">
            <MessageSquareText aria-hidden="true" size={22} />
            {t('comments.title')}
          </SheetTitle>
          <SheetDescription className="sr-only">{t('comments.sheetDescription')}</SheetDescription>
          {originalMessage && <Excerpt message={originalMessage} />}
        </div>
        <CommentList key={`list ${messageId}`} thread={thread} participants={participants} />
        {props.mayComment && !isDeleted && (
          <CommentField key={messageId} {...{ conversationId, messageId }} onSend={thread.send} />
        )}
      </SheetContent>
    </Sheet>
  )
}

function Excerpt({ message }: { message: ChatMessage }) {
  const { t } = useTranslation('chat')
  const text = messageExcerpt(message)
  if (!text && message.attachments.length > 0) return null
  return (
    <p className="mt-1 line-clamp-2 max-w-full text-small text-text-muted [overflow-wrap:anywhere] [unicode-bidi:plaintext]">
      <Dialled text={text || t('comments.noContent')} />
    </p>
  )
}
