export { ChatPane } from './pane/ChatPane.tsx'
/** @public */
export { RoomMemberProfileSheet } from './people/RoomMemberProfileSheet.tsx'
