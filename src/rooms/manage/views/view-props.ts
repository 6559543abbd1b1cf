import type { RoomTint } from '../../rules/rooms.ts'

/** What the console tells each of its views. */
export interface ViewProps {
  roomId: string
  myRole: string
  tint: RoomTint
}
