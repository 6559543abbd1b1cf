import type { Clock } from '#core/page/clock.ts'
import { fieldsOf } from '#lib/readers.ts'
import { Lifetime } from '#live/lifetime.ts'
import type { NotificationsSocket } from '#realtime/sockets/notifications-socket.ts'

/** Every attendee is sent every notice, and a crowd causes many: those that come together cost one read. */
const GATHER_MS = 250
/** A new read cancels the last, so on a slow line none would arrive; but none may hold up a mute for long. */
const LONGEST_READ_MS = 8000

interface NoticeParts {
  socket: Pick<NotificationsSocket, 'emitWithAck' | 'onEvent'>
  clock: Clock
  refresh(): Promise<unknown>
}

/** Reads an event again whenever the service says that it has changed. Returns how to stop. */
export function followEventNotices(
  { socket, clock, refresh }: NoticeParts,
  roomId: string,
  eventId: string,
) {
  const life = new Lifetime()
  let isStale = false
  let isReading = false

  async function readWhileStale(): Promise<void> {
    isStale = true
    if (isReading) return
    isReading = true
    while (isStale) {
      await life.sleep(clock, GATHER_MS)
      isStale = false
      await Promise.race([refresh(), life.sleep(clock, LONGEST_READ_MS)])
    }
    isReading = false
  }
  const changed = () => void readWhileStale().catch(() => {})
  const subscribe = () => socket.emitWithAck('event:subscribe', { roomId, eventId })

  void subscribe()
  life.onEnd(() => void socket.emitWithAck('event:unsubscribe', { eventId }))
  // Without a connection no notice came.
  life.onEnd(socket.onEvent('connect', () => void subscribe().then(changed)))
  for (const name of ['event:changed', 'room-event:stage']) {
    life.onEnd(socket.onEvent(name, (notice) => fieldsOf(notice).eventId === eventId && changed()))
  }
  return () => life.end()
}
