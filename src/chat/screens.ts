export { ChatPane } from './pane/ChatPane.tsx'
export { RoomMemberProfileSheet } from './people/RoomMemberProfileSheet.tsx'
export { ConnectionBanner } from './window/header/ConnectionBanner.tsx'
