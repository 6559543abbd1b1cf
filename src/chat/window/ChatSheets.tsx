import { type ReactNode, useState } from 'react'
import type { ChatMessage } from '#core/records/message.ts'
import { useCommentsModal } from '#ui/url-modal.ts'
import { useHasBeen } from '#ui/use-has-been.ts'
// Every message opens these: they come along, so that they are there without a network, too.
import '../message/actions/MessageSheets.tsx'
import { MessageCommentsPanel } from '../comments/MessageCommentsPanel.tsx'
import { GroupDetailsSheet } from '../details/group/GroupDetailsSheet.tsx'
import { groupRoleOf } from '../details/group/group-roles.ts'
import { DirectChatDetailsSheet } from '../details/person/DirectChatDetailsSheet.tsx'
import { SharedMediaGallery } from '../details/shared-media/SharedMediaGallery.tsx'
import { senderIdOf } from '../message/bubble-facts.ts'
import { MemberProfileSheet } from '../people/MemberProfileSheet.tsx'
import { RoomMemberProfileSheet } from '../people/RoomMemberProfileSheet.tsx'
import type { useBlockStatus } from '../people/use-block-status.ts'
import type { ChatWindowProps, JumpToMatch } from './chat-window-props.ts'
import type { ConversationFacts } from './conversation-facts.ts'
import { ForwardPicker } from './forwarding/ForwardPicker.tsx'
import type { useForwarding } from './forwarding/use-forwarding.ts'
import { RoomSearchSheet } from './RoomSearchSheet.tsx'
import { MessageReceiptsSheet } from './receipts/MessageReceiptsSheet.tsx'
import type { WindowSheets } from './use-window-sheets.ts'

export { GroupDetailsSheet }

export interface ChatSheetsProps
  extends Pick<
    ChatWindowProps,
    | 'conversation'
    | 'onStartCall'
    | 'senderRoles'
    | 'roomModeration'
    | 'roomSearchOpen'
    | 'onRoomSearchOpenChange'
  > {
  facts: ConversationFacts
  title: string
  userId: string | null
  messages: readonly ChatMessage[]
  mayComment: boolean
  sheets: WindowSheets
  forwarding: ReturnType<typeof useForwarding>
  block: ReturnType<typeof useBlockStatus>
  onJumpToMatch: JumpToMatch
}

/** Everything that opens over a chat. It is a file of its own, fetched once the chat stands. */
export function ChatSheets(props: ChatSheetsProps) {
  const { conversation, facts, title, userId, messages, sheets, forwarding } = props
  const { conversationId, participants } = conversation
  const { infoMessageId, gallery } = sheets
  const infoMessage = byId(messages, infoMessageId)
  // The number stays when the list no longer holds the message: after very many missed ones, for example.
  const [infoSeq, setInfoSeq] = useState(0)
  const newestSeq = infoMessage ? (infoMessage.serverSeq ?? 0) : infoSeq
  if (newestSeq !== infoSeq) setInfoSeq(newestSeq)
  return (
    <>
      {facts.isGroupLike && <GroupSheets {...props} />}
      {!facts.isDirect && <Comments {...props} />}
      {facts.isDirect && !facts.isAssistant && <DirectDetails {...props} />}
      {props.onRoomSearchOpenChange && (
        <RoomSearchSheet
          {...{ conversationId, title, userId }}
          open={props.roomSearchOpen ?? false}
          onOpenChange={props.onRoomSearchOpenChange}
          onJumpToMatch={props.onJumpToMatch}
        />
      )}
      <OnceOpened open={infoMessageId !== null}>
        <MessageReceiptsSheet
          open={infoMessageId !== null}
          onOpenChange={() => sheets.setInfoMessageId(null)}
          conversationId={conversationId}
          messageSeq={infoSeq}
          participants={participants}
          selfUserId={userId}
        />
      </OnceOpened>
      <OnceOpened open={forwarding.isPicking}>
        <ForwardPicker
          open={forwarding.isPicking}
          onOpenChange={forwarding.setPicking}
          sourceConversationId={conversationId}
          receiverId={forwarding.receiverId}
          onPick={forwarding.forwardTo}
        />
      </OnceOpened>
      <OnceOpened open={gallery.isOpen}>
        <SharedMediaGallery
          open={gallery.isOpen}
          onOpenChange={(open) => !open && gallery.close()}
          conversationId={conversationId}
          conversationTitle={title}
          coverValue={facts.isGroupLike ? conversation.coverUrl : undefined}
        />
      </OnceOpened>
    </>
  )
}

/** Finds a message. Without an id it leaves a long history alone: this is drawn with each page. */
const byId = (messages: readonly ChatMessage[], messageId: string | null) =>
  messageId ? messages.find(({ _id }) => _id === messageId) : undefined

/** Draws nothing until it is opened. */
function OnceOpened({ open, children }: { open: boolean; children: ReactNode }) {
  return useHasBeen(open) && children
}

function GroupSheets(props: ChatSheetsProps) {
  const { conversation, onStartCall, onJumpToMatch, sheets, senderRoles, roomModeration } = props
  const { groupDetails, memberId, setMemberId } = sheets
  const listed = conversation.participants.find((person) => person.userId === memberId)
  // Who has left is known only from what they wrote.
  const signature = () =>
    props.messages.find((each) => senderIdOf(each) === memberId)?.sender.displayName
  const member =
    listed ?? (memberId ? { userId: memberId, name: signature() ?? null, avatarUrl: null } : null)
  const profile = {
    open: memberId !== null,
    onOpenChange: () => setMemberId(null),
  }
  return (
    <>
      <OnceOpened open={groupDetails.isOpen}>
        <GroupDetailsSheet
          open={groupDetails.isOpen}
          onOpenChange={(open) => !open && groupDetails.close()}
          conversation={conversation}
          onOpenSharedMedia={() => {
            groupDetails.close()
            sheets.openSharedMedia()
          }}
          onExited={sheets.leaveChat}
          onStartCall={onStartCall}
          onJumpToMessage={(...match) => {
            groupDetails.close()
            onJumpToMatch(...match)
          }}
        />
      </OnceOpened>
      <OnceOpened open={memberId !== null}>
        {senderRoles || roomModeration ? (
          <RoomMemberProfileSheet
            {...profile}
            member={member && { ...member, role: senderRoles?.get(member.userId) }}
          />
        ) : (
          <MemberProfileSheet
            {...profile}
            member={member}
            role={memberId ? groupRoleOf(conversation, memberId) : undefined}
          />
        )}
      </OnceOpened>
    </>
  )
}

function Comments({ conversation, messages, mayComment }: ChatSheetsProps) {
  const comments = useCommentsModal()
  const { messageId } = comments
  return (
    <OnceOpened open={comments.isOpen}>
      <MessageCommentsPanel
        open={comments.isOpen}
        onOpenChange={(open) => !open && comments.close()}
        conversationId={conversation.conversationId}
        messageId={messageId ?? ''}
        participants={conversation.participants}
        originalMessage={byId(messages, messageId)}
        mayComment={mayComment}
      />
    </OnceOpened>
  )
}

function DirectDetails(props: ChatSheetsProps) {
  const { conversation, facts, userId, sheets, block, onStartCall, onJumpToMatch } = props
  const { isDirectDetailsOpen, setDirectDetailsOpen } = sheets
  return (
    <OnceOpened open={isDirectDetailsOpen}>
      <DirectChatDetailsSheet
        open={isDirectDetailsOpen}
        onOpenChange={setDirectDetailsOpen}
        conversation={conversation}
        currentUserId={userId}
        peerUserId={facts.peer?.userId ?? null}
        peerName={facts.peerName ?? ''}
        blockedByMe={block.blockedByMe}
        onBlock={block.block}
        onUnblock={block.unblock}
        onStartCall={(kind) => {
          setDirectDetailsOpen(false)
          onStartCall(kind)
        }}
        onJumpToMessage={(...match) => {
          setDirectDetailsOpen(false)
          onJumpToMatch(...match)
        }}
      />
    </OnceOpened>
  )
}
