import { textsOf } from '#lib/readers.ts'
import { liveTexts } from '../live-texts.ts'
import type { Names } from './names.ts'
import type { Room } from './room.ts'

const PROMOTIONS = [
  { event: 'room:cohost-added', role: 'cohost', own: 'youCohost' },
  { event: 'room:promoted-to-host', role: 'host', own: 'youHost' },
] as const

/** Who hosts. Nobody loses a role here, and a host who is not in the room is not listed for it. */
export function followRoles(room: Room, names: Names): void {
  const state = room.store.getState
  let hasHeardLists = false

  function applyRoleOverrides(host: unknown, coHost: unknown): void {
    hasHeardLists = true
    if (Array.isArray(host)) state().setHostUserIds(textsOf(host))
    if (Array.isArray(coHost)) state().setCoHostUserIds(textsOf(coHost))
    for (const userId of textsOf(host)) state().updateParticipant(userId, { role: 'host' })
    for (const userId of textsOf(coHost)) state().updateParticipant(userId, { role: 'cohost' })
  }

  function takeInfo(info: { host?: unknown; coHost?: unknown }): void {
    const [host, coHost] = [textsOf(info.host), textsOf(info.coHost)]
    if (host.length + coHost.length > 0) applyRoleOverrides(host, coHost)
  }

  // Beside the join, which would otherwise wait for it. What the socket says meanwhile is newer.
  room.fetchRoles(room.wire.conversationId).then(
    (info) => room.life.isOver || hasHeardLists || takeInfo(info),
    (error) => room.log.error('chat', 'room:role-hydration', error),
  )
  room.onAny('chat:conversation-info', takeInfo)
  room.on('chat:room-updated', ({ host, coHost }) => {
    if (host || coHost) applyRoleOverrides(host, coHost)
  })

  for (const { event, role, own } of PROMOTIONS) {
    room.onUser(event, (userId) => {
      state().updateParticipant(userId, { role })
      if (userId === room.selfId) room.say('success', liveTexts()(`live.room.${own}`))
      else room.say('info', liveTexts()(`live.room.${role}`, { name: names.shown(userId) }))
    })
  }
}
