import { isRecord, nonEmptyTextOrNull, textOf } from '#lib/readers.ts'
import type { RoomSwitches } from '../conference-store.ts'
import { liveTexts } from '../texts.ts'
import type { Room } from './room.ts'

const REDIRECTS = ['ROOM_ON_OTHER_NODE', 'ROOM_ON_OTHER_WORKER']
const FATAL = ['JOIN_FAILED', 'ROOM_NOT_FOUND', 'ROOM_PRIVATE', 'UNAUTHORIZED']

export function followLifecycle({ on, onAny, session, say }: Room): void {
  on('room:joined', session.joined)
  on('room:terminated', () => session.closed('roomTerminated'))
  onAny('room:error', (error) => {
    const code = textOf(error.code)
    if (code === 'GET_PARTICIPANTS_FAILED') return
    if (REDIRECTS.includes(code)) return session.redirected(nonEmptyTextOrNull(error.endpointUrl))
    const text = textOf(error.message) || code || liveTexts()('live.room.failed')
    if (FATAL.includes(code)) session.failed(text)
    say('error', text)
  })
}

export function followSettings({ on, store, say, patchLists, wire }: Room): void {
  on('chat:room-updated', (update) => {
    const switches: RoomSwitches = {}
    for (const key of ['allowRaisedHands', 'allowComments', 'membersOnly'] as const) {
      const value = update[key]
      if (typeof value === 'boolean') switches[key] = value
    }
    const hasSwitches = Object.keys(switches).length > 0
    if (hasSwitches) {
      store.getState().setRoomSettings(switches)
      say('info', liveTexts()('live.room.settingsUpdated'))
    }
    const meta = isRecord(update.meta) ? update.meta : undefined
    if (hasSwitches || meta) patchLists(wire.conversationId, { ...switches, meta })
  })
}
