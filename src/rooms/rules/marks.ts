// What somebody has agreed to on this device. The session removes all three at a sign-out.
import { deviceStorage, readStoredTexts } from '#core/page/storage.ts'

const RULES_SEEN = 'quorel_community_rules_seen'
const WELCOMED = 'quorel_room_welcomed'
const RECORDING_ACCEPTED = 'quorel_event_recording_ok'

const isListed = (key: string, id: string) =>
  id !== '' && readStoredTexts(deviceStorage, key).includes(id)

function addTo(key: string, id: string): void {
  const ids = readStoredTexts(deviceStorage, key)
  if (id && !ids.includes(id)) deviceStorage.write(key, JSON.stringify([...ids, id]))
}

export const hasSeenCommunityRules = () => deviceStorage.read(RULES_SEEN) === '1'
export const markCommunityRulesSeen = () => void deviceStorage.write(RULES_SEEN, '1')

export const wasWelcomed = (roomId: string) => isListed(WELCOMED, roomId)
export const markWelcomed = (roomId: string) => addTo(WELCOMED, roomId)

export const isRecordingNoticeAccepted = (eventId: string) => isListed(RECORDING_ACCEPTED, eventId)
export const acceptRecordingNotice = (eventId: string) => addTo(RECORDING_ACCEPTED, eventId)
