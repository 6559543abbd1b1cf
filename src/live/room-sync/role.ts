import { textsOf } from '#lib/readers.ts'
import { liveTexts } from '../texts.ts'
import type { Names } from './names.ts'
import type { Room } from './room.ts'

const PROMOTIONS = [
  { event: 'room:cohost-added', role: 'cohost', own: 'youCohost' },
  { event: 'room:promoted-to-host', role: 'host', own: 'youHost' },
] as const

/** Follows who hosts the room. A host who is not there is not added to the list of people. */
export function followRoles(room: Room, names: Names): void {
  const state = room.store.getState
  let hasHeardLists = false
  const promotions = new Map<string, 'host' | 'cohost'>()

  /** A list replaces the one before it: whom it no longer names has lost that role. */
  function applyRoleOverrides(host: unknown, coHost: unknown): void {
    hasHeardLists = true
    if (Array.isArray(host)) state().setHostUserIds(textsOf(host))
    if (Array.isArray(coHost)) state().setCoHostUserIds(textsOf(coHost))
    const { hostUserIds, coHostUserIds } = state()
    state().updateParticipants(({ userId, role: before }) => {
      const isReplaced = Array.isArray(before === 'host' ? host : before === 'cohost' && coHost)
      const unlisted = isReplaced ? 'listener' : before
      const lesser = coHostUserIds.includes(userId) ? 'cohost' : unlisted
      const role = hostUserIds.includes(userId) ? 'host' : lesser
      return role === before ? undefined : { role }
    })
  }

  /** Changes the lists of hosts too, or the next join would take the role away again. */
  function promote(role: 'host' | 'cohost', userId: string): void {
    const listOf = (ids: readonly string[], ofRole: typeof role) =>
      ids.filter((id) => id !== userId).concat(ofRole === role ? userId : [])
    state().setHostUserIds(listOf(state().hostUserIds, 'host'))
    state().setCoHostUserIds(listOf(state().coHostUserIds, 'cohost'))
    state().updateParticipant(userId, { role })
  }

  function takeInfo(info: { host?: unknown; coHost?: unknown }): void {
    const [host, coHost] = [textsOf(info.host), textsOf(info.coHost)]
    if (host.length + coHost.length > 0) applyRoleOverrides(host, coHost)
  }

  // The join does not wait for the roles. What the socket says meanwhile is newer.
  room.fetchRoles(room.wire.conversationId).then(
    (info) => {
      if (room.life.isOver || hasHeardLists) return
      takeInfo(info)
      promotions.forEach(promote)
    },
    (error) => room.log.error('chat', 'room:role-hydration', error),
  )
  room.onAny('chat:conversation-info', takeInfo)
  room.on('chat:room-updated', ({ host, coHost }) => {
    if (host || coHost) applyRoleOverrides(host, coHost)
  })

  for (const { event, role, own } of PROMOTIONS) {
    room.onUser(event, (userId) => {
      promotions.set(userId, role)
      promote(role, userId)
      if (userId === room.selfId) room.say('success', liveTexts()(`live.room.${own}`))
      else room.say('info', liveTexts()(`live.room.${role}`, { name: names.shown(userId) }))
    })
  }
}
