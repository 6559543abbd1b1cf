/** @public */
export { RoomMemberProfileSheet } from './people/RoomMemberProfileSheet.tsx'
