import type { Fields } from '#lib/readers.ts'
import type { ConferenceParticipant } from '../conference.ts'
import type { ConferenceStore } from '../conference-store.ts'

/** What one asks of a room. Whether one may is for the server to say. */
export function createRequests(
  store: ConferenceStore,
  selfId: string,
  ask: (event: string, fields?: Fields) => void,
) {
  const state = store.getState
  const about = (event: string) => (userId: string) => ask(event, { userId })
  const othersWith = (role: ConferenceParticipant['role'], userId: string) =>
    state()
      .participants.filter((person) => person.role === role && person.userId !== userId)
      .map((person) => person.userId)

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
      ask('chat:update-room', { coHost: withAbsent('coHostUserIds', 'cohost', userId) })
      state().updateParticipant(userId, { role: 'listener' })
    },
    demoteToCohost(userId: string): void {
      ask('chat:update-room', {
        host: withAbsent('hostUserIds', 'host', userId),
        coHost: [...withAbsent('coHostUserIds', 'cohost', userId), userId],
      })
      state().updateParticipant(userId, { role: 'cohost' })
    },
  }

  /** The list replaces the server's: whoever is not in the room right now must not drop out of it. */
  function withAbsent(
    list: 'hostUserIds' | 'coHostUserIds',
    role: ConferenceParticipant['role'],
    without: string,
  ): string[] {
    const isAbsent = (id: string) => !state().participants.some(({ userId }) => userId === id)
    const absent = state()[list].filter((id) => id !== without && isAbsent(id))
    return [...othersWith(role, without), ...absent]
  }
}
