import { isSameContent } from '#core/page/same-content.ts'
import { roomsApi } from '../api/rooms-api.ts'

// What a member sets for themselves in a room, and how to see whether that has arrived.

export const roomChoices = {
  muted: (roomId: string, muted: boolean) => ({
    carries: { muted },
    send: () => roomsApi.setMuted(roomId, muted),
    find: async () => (await roomsApi.preview(roomId)).muted === muted,
  }),
  notifications: (roomId: string, change: Parameters<typeof roomsApi.setNotifications>[1]) => ({
    carries: change,
    send: () => roomsApi.setNotifications(roomId, change),
    async find() {
      const { notifyLevel: level, eventNotify: events } = await roomsApi.preview(roomId)
      return isSameContent({ level, events, ...change }, { level, events })
    },
  }),
  reminder: (roomId: string, eventId: string, reminderSet: boolean) => ({
    carries: { eventId, reminderSet },
    send: () => roomsApi.setReminder(roomId, eventId, reminderSet),
    find: async () => (await roomsApi.event(roomId, eventId)).reminderSet === reminderSet,
  }),
  hand: (roomId: string, eventId: string, handRaised: boolean) => ({
    carries: { eventId, handRaised },
    send: () => roomsApi[handRaised ? 'raiseHand' : 'lowerHand'](roomId, eventId),
    find: async () => (await roomsApi.event(roomId, eventId)).handRaised === handRaised,
  }),
}
