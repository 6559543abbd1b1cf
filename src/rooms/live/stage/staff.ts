import { samePersonCheck } from '#core/session/same-person.ts'
import type { EventRoster, RosterEntry } from '../../api/event-records.ts'
import { type EventControl, roomsApi } from '../../api/rooms-api.ts'
import type { StageAction } from './stage.ts'

/**
 * What the team of a room does at one event. Neither an invitation, nor a removal, nor who may share a screen can
 * be read anywhere.
 */
export function staffActionsAt(roomId: string, eventId: string, api = roomsApi) {
  const seen = (isSo: (roster: EventRoster) => boolean) => async () =>
    isSo(await api.eventRoster(roomId, eventId))
  const control = (action: EventControl, uid: string) => () =>
    api.eventControl(roomId, eventId, action, uid)

  return {
    invite: (uid: string): StageAction => ({
      carries: { [`invitation of ${uid}`]: true },
      send: control('invite', uid),
    }),
    dismissHand: (uid: string): StageAction => ({
      carries: { [`hand of ${uid}`]: false },
      send: control('dismiss-hand', uid),
      find: seen(({ raisedHands }) => raisedHands.every(({ userId }) => userId !== uid)),
    }),
    mute: (uid: string): StageAction => ({
      carries: { [`microphone of ${uid}`]: false },
      send: control('mute', uid),
      find: seen(({ stage }) => stage.some(({ userId, muted }) => userId === uid && muted)),
    }),
    toAudience: (uid: string): StageAction => ({
      carries: { [`place of ${uid}`]: 'audience' },
      send: control('to-audience', uid),
      find: seen(({ stage }) => stage.every(({ userId }) => userId !== uid)),
    }),
    remove: (uid: string): StageAction => ({
      carries: { [`place of ${uid}`]: 'outside' },
      send: control('remove', uid),
    }),
    allowSharing: (uid: string): StageAction => ({
      carries: { [`screen of ${uid}`]: true },
      send: () => api.eventShareGrant(roomId, eventId, uid, true),
    }),
    revokeSharing: ({ userId, sharing }: RosterEntry): StageAction => ({
      carries: { [`screen of ${userId}`]: false },
      async send() {
        const isSamePerson = samePersonCheck()
        if (sharing) await api.eventShareStop(roomId, eventId, userId)
        if (isSamePerson()) await api.eventShareGrant(roomId, eventId, userId, false)
      },
    }),
    end: (): StageAction => ({
      carries: { event: 'ended' },
      send: () => api.eventLifecycle(roomId, eventId, 'end'),
      find: async () => (await api.event(roomId, eventId)).status === 'ended',
    }),
  }
}
