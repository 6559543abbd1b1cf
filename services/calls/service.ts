import { createChatStore, forbidden } from '../chat/store.ts'
import { BASES } from '../ground/config.ts'
import { flag, oneOf, text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { route } from '../ground/router.ts'
import type { Service } from '../ground/service.ts'
import { createAttendance } from './attendance.ts'
import { createCallsDriver } from './driver.ts'
import { createProfiles } from './profiles.ts'
import { type Call, createSwitchboard } from './switchboard.ts'

const OF_CALL = { bearer: true, params: { callId: text() } } as const

/** Ringing, answering and hanging up. What is said in a call goes through the live service. */
export function createCalls(ground: Ground) {
  const chat = createChatStore(ground)
  const switchboard = createSwitchboard(ground)
  const attendance = createAttendance(ground, switchboard)
  ground.roomKeepers.add(attendance.keeper)

  const answerWith = (call?: Call) => ({ call: call ? switchboard.recordOf(call) : null })

  const step = (name: string, act: (uid: string, call: Call) => void) =>
    route('POST', `/calls/:callId/${name}`, OF_CALL, ({ caller: { uid }, params }) => {
      const call = switchboard.find(uid, params.callId)
      act(uid, call)
      return answerWith(call)
    })

  return {
    base: BASES.apiBaseUrl,
    routes: [
      route(
        'POST',
        '/calls/invite',
        { bearer: true, body: { conversationId: text(), kind: oneOf('audio', 'video') } },
        ({ caller: { uid }, body }) => {
          const call = switchboard.invite(uid, body.conversationId, body.kind)
          attendance.expect(uid, call)
          return answerWith(call)
        },
      ),

      step('accept', (uid, call) => {
        switchboard.accept(uid, call)
        attendance.expect(uid, call)
      }),
      step('decline', switchboard.decline),
      // It may cross an acceptance on its way, and is then a hanging up.
      step('cancel', (uid, call) => {
        if (uid !== call.callerUid) throw forbidden('Only the caller cancels')
        switchboard.leave(uid, call)
      }),
      step('ended', switchboard.leave),
      step('upgrade-request', switchboard.requestUpgrade),
      step('upgrade-cancel', (uid, call) => switchboard.settleUpgrade(uid, call, 'cancelled')),

      route(
        'POST',
        '/calls/:callId/upgrade-response',
        { ...OF_CALL, body: { accept: flag } },
        ({ caller: { uid }, params, body }) => {
          const call = switchboard.find(uid, params.callId)
          switchboard.settleUpgrade(uid, call, body.accept ? 'accepted' : 'declined')
          return answerWith(call)
        },
      ),

      route('GET', '/calls/pending', { bearer: true }, ({ caller }) =>
        answerWith(switchboard.ringingFor(caller.uid)),
      ),

      route(
        'GET',
        '/calls/active/:conversationId',
        { bearer: true, params: { conversationId: text() } },
        ({ caller, params: { conversationId } }) => {
          const { member } = chat.open(conversationId, caller.uid)
          return answerWith(member.leftAt === null ? switchboard.callIn(conversationId) : undefined)
        },
      ),

      // Browsers reach this machine without a relay.
      route('GET', '/calls/turn-credentials', { bearer: true }, () => ({ turn: null })),

      ...createProfiles(ground),
    ],
    driver: (tools) => createCallsDriver(switchboard, attendance, tools),
  } satisfies Service
}
