import { createChatStore, forbidden } from '../chat/store.ts'
import type { Ground } from '../ground/ground.ts'
import type { RoomKeeper } from '../ground/room-keepers.ts'
import { type Call, isCallRoom, noSuchCall, type Switchboard } from './switchboard.ts'

/** How long a call waits for somebody who is not in its room. */
const PATIENCE_MS = {
  /** They rang or accepted, and their client has yet to connect. */
  expected: 60_000,
  /** A page that closes only leaves the room; one that tries again is back at once. */
  left: 5000,
  /** Clients fight for a lost connection for half a minute. */
  vanished: 30_000,
}

/** No client ends a call because the other side is gone: that is noticed here, by the call's room. */
export function createAttendance(ground: Ground, switchboard: Switchboard) {
  const chat = createChatStore(ground)
  /** By room and person: "present", "moving" to another device, or the wait that counts. */
  const seats = new Map<string, 'present' | 'moving' | symbol>()
  let missesPeople = true
  let isPatient = true
  const seatOf = (roomId: string, uid: string) => `${roomId} ${uid}`

  function waitFor(uid: string, call: Call, why: keyof typeof PATIENCE_MS): void {
    const seat = seatOf(call.roomId, uid)
    const thisWait = Symbol(why)
    seats.set(seat, thisWait)
    ground.after(PATIENCE_MS[why], () => {
      if (seats.get(seat) !== thisWait) return
      seats.delete(seat)
      if (missesPeople) switchboard.leave(uid, call)
    })
  }

  function callFor(roomId: string, uid: string): Call {
    const call = switchboard.inRoom(roomId)
    if (!call) throw noSuchCall()
    chat.enter(call.conversationId, uid)
    const mayEnter = call.parties.has(uid) || uid === call.callerUid
    if (!mayEnter) throw forbidden('You are not in this call')
    return call
  }

  const keeper: RoomKeeper = {
    keeps: isCallRoom,
    admit: callFor,

    // In a call all are equal: nobody mutes or removes another.
    describe: (roomId, uid) => ({
      type: 'room',
      title: null,
      host: [],
      coHost: [],
      memberCount: callFor(roomId, uid).parties.size,
    }),

    onJoined: (roomId, uid) => void seats.set(seatOf(roomId, uid), 'present'),

    onEntered(roomId, uid) {
      const call = switchboard.inRoom(roomId)
      // Who has left the group's call that they placed comes back without accepting it.
      if (call && !call.parties.has(uid)) switchboard.accept(uid, call)
    },

    onLeft(roomId, uid, how) {
      const seat = seatOf(roomId, uid)
      const isMoving = seats.get(seat) === 'moving'
      seats.delete(seat)
      const call = switchboard.inRoom(roomId)
      if (!call?.parties.has(uid)) return
      if (isPatient) waitFor(uid, call, isMoving ? 'expected' : how)
      else switchboard.leave(uid, call)
    },
  }

  return {
    keeper,

    missNobody(): void {
      missesPeople = false
    },
    waitForNobody(): void {
      isPatient = false
    },

    expect(uid: string, call: Call): void {
      const seat = seatOf(call.roomId, uid)
      if (typeof seats.get(seat) === 'string') seats.set(seat, 'moving')
      else waitFor(uid, call, 'expected')
    },
  }
}

export type Attendance = ReturnType<typeof createAttendance>
