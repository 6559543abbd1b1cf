/*
 * Gives one screen the actions for its room and routes them to the session that it holds, as long
 * as that one lives. `joinRoom` first gets other sessions out of the way, then takes a session
 * from the engine, claims it and starts the join; from then on `control` passes presses to the
 * session's own controls. `asking` marks a question to other sessions that is still open, and
 * `leaveRoom` ends both the question and the session.
 */
import { type ConferenceState, conferenceDefaults } from '../conference.ts'
import { Lifetime } from '../lifetime.ts'
import { liveTexts } from '../texts.ts'
import type { Engine } from './engine.ts'
import {
  askToEndOtherSessions,
  claimSession,
  endOtherSessionsHere,
  type SessionClaim,
} from './owner.ts'
import type { Session } from './session.ts'

type Controls = Session['controls']

const NOT_JOINED = conferenceDefaults()

/** One screen's hold on one room. Nothing that it does ever reaches another screen's session. */
export function createRoomCall(engine: Engine, conversationId: string, owner: () => SessionClaim) {
  let session: Session | null = null
  let asking: Lifetime | null = null
  // An ended session counts as none, so its controls are out of reach and the next `joinRoom`
  // enters anew.
  const current = () => (session?.life.isOver ? null : session)

  async function mayEnter(): Promise<boolean> {
    const question = new Lifetime()
    asking = question
    const isFree = await askToEndOtherSessions(owner().id, question)
    // `leaveRoom` has ended the question and cleared `asking` itself. By now that may hold a newer
    // question, which must stay.
    if (question.isOver) return false
    asking = null
    if (!isFree) owner().onEnd?.()
    return isFree
  }

  async function joinRoom(): Promise<void> {
    // A second press while the question is open is dropped, or both would go on to enter.
    if (!conversationId || asking) return
    const { kind, id } = owner()
    // Whoever accepts or places a call has decided already, and other tabs have made way.
    if (kind === 'call') void endOtherSessionsHere(id)
    else if (!(await mayEnter())) return
    session = current() ?? engine.enter(conversationId)
    if (!session) return
    // `owner()` is read again when `onEnd` is called, so the callback is the one of that moment.
    claimSession({ kind, id, onEnd: () => owner().onEnd?.() }, session)
    engine.join(session)
  }

  const notReady = () => Promise.reject(new Error(liveTexts()('live.join.notReady')))

  function control<Name extends keyof Controls>(name: Name, otherwise: () => unknown = () => {}) {
    return ((...args: never[]) => {
      // Looked up at the call, not when the actions are built, because the session comes later and
      // may be replaced. It runs detached from `controls`, so a control cannot rely on `this`.
      const run: (...args: never[]) => unknown = current()?.controls[name] ?? otherwise
      return run(...args)
    }) as Controls[Name]
  }

  return {
    /** The store may hold another screen's session, whose people are not this room's. */
    ownOf: (state: ConferenceState) => (current() ? state : NOT_JOINED),
    actions: {
      joinRoom,
      /** Closes every device at once. The room itself goes on, also without its host. */
      leaveRoom(): void {
        asking?.end()
        asking = null
        session?.life.end()
      },
      resetToIdle: () => current()?.resetToIdle(),
      startMedia: control('startMedia', notReady),
      startMediaWithDevices: control('startMediaWithDevices', notReady),
      startAudioOnly: control('startAudioOnly', notReady),
      startVoiceAtLeast: control('startVoiceAtLeast', notReady),
      startMicrophone: control('startMicrophone', notReady),
      startCamera: control('startCamera', notReady),
      startScreenShare: control('startScreenShare', notReady),
      switchDevice: control('switchDevice', async () => {}),
      stopMedia: control('stopMedia'),
      stopScreenShare: control('stopScreenShare'),
      switchOff: control('switchOff'),
      toggleMic: control('toggleMic', () => false),
      muteByStaff: control('muteByStaff'),
      toggleCam: control('toggleCam', () => false),
      toggleHand: control('toggleHand', () => false),
      muteParticipant: control('muteParticipant'),
      removeParticipant: control('removeParticipant'),
      blockParticipant: control('blockParticipant'),
      unblockParticipant: control('unblockParticipant'),
      addCohost: control('addCohost'),
      promoteToHost: control('promoteToHost'),
      terminateRoom: control('terminateRoom'),
      demoteToListener: control('demoteToListener'),
      demoteToCohost: control('demoteToCohost'),
    },
  }
}
