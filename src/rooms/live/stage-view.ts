import type { Reactions } from './parts/floaters.ts'
import type { Stage } from './stage/use-stage.ts'

/** One at a time: a sheet that is opened from another takes its place. */
export type StageSheet =
  | 'controls'
  | 'participants'
  | 'hands'
  | 'comments'
  | 'share'
  | 'shareBusy'
  | 'end'
  | 'leave'
  | { speakerId: string }
  | null

/** What the parts of an event's stage are drawn from. */
export interface StageView {
  roomId: string
  eventId: string
  selfId: string | null
  stage: Stage
  reactions: Reactions
  sheet: StageSheet
  open(sheet: StageSheet): void
}
