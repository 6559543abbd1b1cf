import { Refusal } from './router.ts'

interface RoomFacts {
  type: string
  title: string | null
  host: string[]
  coHost: string[]
  memberCount: number
  allowRaisedHands?: boolean
}

/** What hosts change in a room; what is left out stays. */
export interface Decision {
  host?: string[]
  coHost?: string[]
  allowRaisedHands?: boolean
  allowComments?: boolean
  membersOnly?: boolean
  meta?: {
    cover_url?: string
    summary?: string
    links?: string[]
    published_at?: string | null
    data?: object
  }
}

/** Somebody said goodbye or was sent away, or their socket broke and did not return. */
export type Departure = 'left' | 'vanished'

/** A service whose people meet in live rooms says here who may, and in which role. */
export interface RoomKeeper {
  keeps(roomId: string): boolean
  /** It is asked only about rooms that no other keeps. */
  isLastResort?: boolean
  /** Throws a `Refusal` of 403 or 404 at whoever may not know of the room. */
  describe(roomId: string, uid: string): RoomFacts
  /** Throws a `Refusal` of 403 or 404 at whoever may not join now. */
  admit(roomId: string, uid: string): void
  /** Without it, everybody in the room may send sound and pictures. */
  maySend?(roomId: string, uid: string, kind: 'audio' | 'video'): boolean
  /** Without it, a decision lasts only while somebody is in the room. */
  onDecided?(roomId: string, decision: Decision): void
  onEntered?(roomId: string, uid: string): void
  /** At every join, also of somebody who has kept their place: on a new socket or another device. */
  onJoined?(roomId: string, uid: string): void
  onLeft?(roomId: string, uid: string, how: Departure): void
}

type Dismiss = (roomId: string, uid?: string) => void
type Unblock = (roomId: string, askerUid: string, uid: string) => void

/** Where the live service and the services that keep rooms meet, so that neither imports the other. */
export function createRoomKeepers() {
  const keepers: RoomKeeper[] = []
  const listeners: Dismiss[] = []
  const reviewers: ((uid: string) => void)[] = []
  const unblockers: Unblock[] = []

  return {
    add: (keeper: RoomKeeper): void => void keepers.push(keeper),

    of(roomId: string): RoomKeeper {
      const willing = keepers.filter((each) => each.keeps(roomId))
      const keeper = willing.find((each) => !each.isLastResort) ?? willing[0]
      if (!keeper) throw new Refusal(404, 'There is no such room', { code: 'NOT_FOUND' })
      return keeper
    },

    /** Takes one person out of a room, or everybody. The keeper itself tells them why. */
    dismiss(roomId: string, uid?: string): void {
      for (const listener of listeners) listener(roomId, uid)
    },

    onDismiss: (listener: Dismiss): void => void listeners.push(listener),

    /** Somebody has lost a right: the keeper of each room that they are in is asked again. */
    review(uid: string): void {
      for (const reviewer of reviewers) reviewer(uid)
    },

    /** For a request that comes over another socket than the room's. Throws a `Refusal`. */
    unblock(...request: Parameters<Unblock>): void {
      for (const unblocker of unblockers) unblocker(...request)
    },

    onUnblock: (unblocker: Unblock): void => void unblockers.push(unblocker),

    onReview: (reviewer: (uid: string) => void): void => void reviewers.push(reviewer),
  }
}

export type RoomKeepers = ReturnType<typeof createRoomKeepers>
