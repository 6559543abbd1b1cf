import type { Fields } from '#lib/readers.ts'
import type { ConferenceStore } from '../conference-store.ts'

/** What one asks of a room. Whether one may is for the server to say. */
export function createRequests(
  store: ConferenceStore,
  selfId: string,
  ask: (event: string, fields?: Fields) => void,
) {
  const state = store.getState
  const about = (event: string) => (userId: string) => ask(event, { userId })

  return {
    /** Answers whether it is raised now. */
    toggleHand(): boolean {
      const isRaised = !state().handRaised
      state().setHandRaised(isRaised)
      state()[isRaised ? 'addRaisedHand' : 'removeRaisedHand'](selfId)
      ask(isRaised ? 'room:raise-hand' : 'room:lower-hand')
      return isRaised
    },
    muteParticipant: (userId: string, mute: boolean) => ask('room:mute', { userId, mute }),
    removeParticipant: about('room:remove-participant'),
    blockParticipant: about('room:block-participant'),
    unblockParticipant: about('chat:unblock-user'),
    addCohost: about('room:add-cohost'),
    promoteToHost: about('room:promote-to-host'),
    terminateRoom: () => ask('room:terminate'),
    lowerHand(userId: string): void {
      ask('room:lower-hand', { userId })
      state().updateParticipant(userId, { isHandRaised: false })
      state().removeRaisedHand(userId)
    },
    demoteToListener(userId: string): void {
      ask('chat:update-room', { coHost: othersAs('cohost', userId) })
      state().updateParticipant(userId, { role: 'listener' })
    },
    demoteToCohost(userId: string): void {
      ask('chat:update-room', {
        host: othersAs('host', userId),
        coHost: [...othersAs('cohost', userId), userId],
      })
      state().updateParticipant(userId, { role: 'cohost' })
    },
  }

  /** Everybody else with a role, also who is absent right now: the list replaces the server's. */
  function othersAs(role: 'host' | 'cohost', userId: string): string[] {
    const { participants, hostUserIds, coHostUserIds } = state()
    const present = participants.filter((it) => it.role === role).map((it) => it.userId)
    const listed = role === 'host' ? hostUserIds : coHostUserIds
    const absent = listed.filter((id) => !participants.some((it) => it.userId === id))
    return [...present, ...absent].filter((id) => id !== userId)
  }
}
