import { lazyPart } from '#ui/screen/lazy-part.ts'

export { ChatPane } from './pane/ChatPane.tsx'
export { RoomMemberProfileSheet } from './people/RoomMemberProfileSheet.tsx'
export { ConnectionBanner } from './window/header/ConnectionBanner.tsx'

export const GroupDetailsSheet = lazyPart(() =>
  import('./window/ChatSheets.tsx').then((m) => m.GroupDetailsSheet),
)
