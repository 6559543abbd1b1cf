import { isSameContent } from '#core/page/same-content.ts'
import { roomsApi } from '../api/rooms-api.ts'

// What a member sets for themselves in a room, each by itself, and how to see whether it stands so.

export const roomChoices = {
  muted: (roomId: string, muted: boolean) => ({
    carries: { level: muted ? 'muted' : 'all' },
    isRecord: true,
    send: () => roomsApi.setMuted(roomId, muted),
    find: async () => (await roomsApi.preview(roomId)).muted === muted,
  }),
  notifications: (roomId: string, change: Parameters<typeof roomsApi.setNotifications>[1]) => ({
    carries: change,
    isRecord: true,
    send: () => roomsApi.setNotifications(roomId, change),
    async find() {
      const { notifyLevel: level, eventNotify: events } = await roomsApi.preview(roomId)
      return isSameContent({ level, events, ...change }, { level, events })
    },
  }),
  reminder: (roomId: string, eventId: string, reminderSet: boolean) => ({
    carries: { [`reminder ${eventId}`]: reminderSet },
    isRecord: true,
    send: () => roomsApi.setReminder(roomId, eventId, reminderSet),
    find: async () => (await roomsApi.event(roomId, eventId)).reminderSet === reminderSet,
  }),
  hand: (roomId: string, eventId: string, handRaised: boolean) => ({
    carries: { [`hand ${eventId}`]: handRaised },
    isRecord: true,
    send: () => roomsApi[handRaised ? 'raiseHand' : 'lowerHand'](roomId, eventId),
    find: async () => (await roomsApi.event(roomId, eventId)).handRaised === handRaised,
  }),
}
