import { isEventConversation } from '#lib/messages/conversation-ids.ts'
import { textOf } from '#lib/readers.ts'
import { listen } from '../sfu/signal.ts'
import { followLifecycle, followSettings } from './lifecycle.ts'
import { createNames } from './names.ts'
import { followHands, followParticipants } from './participant.ts'
import { followProducers } from './producer.ts'
import { followRoles } from './role.ts'
import type { Room } from './room.ts'

/**
 * Keeps the conference store in step with what the server says, for as long as one join lives.
 * Every listener stands when it returns, so `room:join` can follow at once.
 */
export function setupHandlers(join: Omit<Room, 'on' | 'onUser' | 'onAny'>) {
  const { wire, life, log } = join
  const onAny: Room['onAny'] = (event, hear) =>
    listen(wire, life, event, (payload) => {
      log.inbound('chat', event, `Received ${event}`, payload)
      if (event !== 'room:participant-joined') listArrivals()
      hear(payload)
    })
  const on: Room['on'] = (event, hear) =>
    onAny(event, (payload) => {
      if (payload.conversationId === wire.conversationId) hear(payload)
    })
  const onUser: Room['onUser'] = (event, hear) =>
    on(event, (payload) => {
      const userId = textOf(payload.userId)
      if (userId) hear(userId, payload)
    })
  const room = { ...join, on, onUser, onAny }

  const names = createNames(room)
  const producers = followProducers(room)
  // An event's roster names its stage and only counts its audience, and its screen has its own words.
  const unnamed = { ...names, lookUp: async () => {}, withName() {} }
  const listArrivals = isEventConversation(wire.conversationId)
    ? followParticipants({ ...room, say() {} }, unnamed, producers.cleanupUserMedia)
    : followParticipants(room, names, producers.cleanupUserMedia)
  followHands(room, names)
  followRoles(room, names)
  followLifecycle(room)
  followSettings(room)
  return producers
}
