export { ChatPane } from './pane/ChatPane.tsx'
export { RoomMemberProfileSheet } from './people/RoomMemberProfileSheet.tsx'
