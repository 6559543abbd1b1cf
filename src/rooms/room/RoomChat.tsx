import { memo, useEffect, useMemo } from 'react'
import { ChatPane } from '#chat/screens.ts'
import type { JumpRequest } from '#chat/window/chat-window-props.ts'
import { displayNameFor } from '#core/people/display-name.ts'
import { isRoomStaffRole } from '#lib/room-rank.ts'
import { clearMentionMembers, registerMentionMembers } from '#realtime/outbox/page-outbox.ts'
import { lazyPart } from '#ui/screen/lazy-part.ts'
import type { RoomMember } from '../api/records.ts'
import { ROOM_VOICE_NOTE_MAX_MS } from '../rules/rooms.ts'

const RemoveSheet = lazyPart(
  () => import('../manage/sheets/RemoveRoomMessageSheet.tsx').then((m) => m.RemoveRoomMessageSheet),
  ({ open, onClose }) => ({ isOpen: open, close: onClose }),
)

const FEATURES = { seenReceipts: false, quickReactionsOnly: true, memberProfile: false }
const NOBODY: readonly never[] = []

interface RoomChatProps {
  roomId: string
  title: string
  myRole: string | null
  /** Why only the room's team can write now. */
  pausedText: string | undefined
  members: readonly RoomMember[] | undefined
  jumpRequest: JumpRequest | null
  isSearching: boolean
  onSearchingChange: (isSearching: boolean) => void
}

/** What is worked out here reaches every message: were it new at each poll, all would be drawn again. */
export const RoomChat = memo(function RoomChat(props: RoomChatProps) {
  const { roomId, myRole, members = NOBODY } = props
  const people = useMemo(
    () =>
      members.map(({ userId, displayName }) => ({
        userId,
        name: displayNameFor({ name: displayName, userId }),
      })),
    [members],
  )
  const senderRoles = useMemo(
    () => new Map(members.flatMap(({ userId, role }) => (role ? [[userId, role]] : []))),
    [members],
  )
  const roomModeration = useMemo(
    () => (isRoomStaffRole(myRole) ? { roomId, myRole, RemoveSheet } : null),
    [roomId, myRole],
  )
  useEffect(() => {
    registerMentionMembers(
      roomId,
      people.map(({ userId, name }) => ({ uid: userId, name })),
    )
    return () => clearMentionMembers(roomId)
  }, [roomId, people])

  return (
    <div className="min-h-0 flex-[1_1_max(38%,14rem)]">
      <ChatPane
        {...{ people, senderRoles, roomModeration }}
        conversationId={roomId}
        title={props.title}
        chatType="group"
        participants={NOBODY}
        embedded
        features={FEATURES}
        voiceMaxMs={ROOM_VOICE_NOTE_MAX_MS}
        pausedText={isRoomStaffRole(myRole) ? undefined : props.pausedText}
        jumpRequest={props.jumpRequest}
        roomSearchOpen={props.isSearching}
        onRoomSearchOpenChange={props.onSearchingChange}
      />
    </div>
  )
})
