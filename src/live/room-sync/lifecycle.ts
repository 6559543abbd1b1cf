import { isRecord, nonEmptyTextOrNull, textOf } from '#lib/readers.ts'
import { denialKeyOf } from '#realtime/operations/chat-errors.ts'
import { chatTexts } from '#realtime/operations/chat-texts.ts'
import type { RoomSwitches } from '../conference-store.ts'
import { liveTexts } from '../texts.ts'
import type { Room } from './room.ts'

const REDIRECTS = ['ROOM_ON_OTHER_NODE', 'ROOM_ON_OTHER_WORKER']
const FATAL = ['JOIN_FAILED', 'ROOM_NOT_FOUND', 'ROOM_PRIVATE', 'UNAUTHORIZED']

/** The message that comes with an error is the server's, in the server's language. */
function reasonOf(code: string, isInside: boolean): string {
  if (code === 'JOIN_FAILED') return liveTexts()(`live.join.${isInside ? 'displaced' : 'failed'}`)
  const denial = denialKeyOf(code)
  return denial ? chatTexts()(denial) : liveTexts()('live.room.failed')
}

export function followLifecycle({ on, onAny, session, say, store }: Room): void {
  on('room:joined', session.joined)
  on('room:terminated', () => session.closed('roomTerminated'))
  onAny('room:error', (error) => {
    const code = textOf(error.code)
    if (code === 'GET_PARTICIPANTS_FAILED') return
    if (REDIRECTS.includes(code)) return session.redirected(nonEmptyTextOrNull(error.endpointUrl))
    const text = reasonOf(code, store.getState().isMediaInitialized)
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
