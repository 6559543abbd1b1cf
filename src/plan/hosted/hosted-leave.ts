import { roomsApi } from '#rooms/api/rooms-api.ts'

const pendingHostedLeaves = new Map<string, ReturnType<typeof setTimeout>>()

export function cancelHostedLeave(eventId: string): void {
  clearTimeout(pendingHostedLeaves.get(eventId))
  pendingHostedLeaves.delete(eventId)
}

/**
 * Tells the service that somebody has left, but not at once: a stage drawn again in the same moment calls it
 * off. A sign-out closes the stage too, and then nobody is left to speak for.
 */
export function scheduleHostedLeave(roomId: string, eventId: string, isSamePerson: () => boolean) {
  cancelHostedLeave(eventId)
  const timer = setTimeout(() => {
    pendingHostedLeaves.delete(eventId)
    if (isSamePerson()) roomsApi.eventLeave(roomId, eventId).catch(() => {})
  }, 0)
  pendingHostedLeaves.set(eventId, timer)
}
