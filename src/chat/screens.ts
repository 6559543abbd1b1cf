export { KeptWords } from './composer/KeptWords.tsx'
export { ChatPane } from './pane/ChatPane.tsx'
export { RoomMemberProfileSheet } from './people/RoomMemberProfileSheet.tsx'
export { ConnectionBanner } from './window/header/ConnectionBanner.tsx'
