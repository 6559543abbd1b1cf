import type { DriverTools } from '../ground/service.ts'
import type { Attendance } from './attendance.ts'
import type { Call, CallKind, Switchboard } from './switchboard.ts'

/** What other people do with calls while a test looks on. */
export function createCallsDriver(
  switchboard: Switchboard,
  { missNobody, waitForNobody }: Attendance,
  { person }: DriverTools,
) {
  return {
    /** From now on a call lasts until somebody ends it, whoever may have gone. */
    missNobody,
    /** From now on somebody who leaves a call's room has left the call, whichever device may follow. */
    waitForNobody,

    /** Calls that are placed from now on ring so long. */
    ringFor: switchboard.ringFor,

    /** The call that rings or runs in a conversation. */
    callIn(conversationId: string) {
      const call = switchboard.callIn(conversationId)
      return call ? switchboard.recordOf(call) : null
    },

    /** Another person at a telephone of their own. They are in a call's room only by `enterRoom`. */
    onPhone(phone: string) {
      const { uid } = person(phone)
      const step = (act: (uid: string, call: Call) => void) => (callId: string) =>
        act(uid, switchboard.find(uid, callId))

      return {
        place: (conversationId: string, kind: CallKind = 'audio') =>
          switchboard.recordOf(switchboard.invite(uid, conversationId, kind)),
        accept: step(switchboard.accept),
        decline: step(switchboard.decline),
        /** Cancels a call that still rings, and leaves one that was answered. */
        hangUp: step(switchboard.leave),
        askForVideo: step(switchboard.requestUpgrade),
        settleVideo: (callId: string, how: 'cancelled' | 'accepted' | 'declined') =>
          switchboard.settleUpgrade(uid, switchboard.find(uid, callId), how),
      }
    },
  }
}
