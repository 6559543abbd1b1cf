import { deviceStorage, readStoredTexts } from '#core/page/storage.ts'

/** The list goes with the session: whoever signs in next was removed from none of its groups. */
const STORAGE_KEY = 'quorel_removed_groups'
const MOST_KEPT = 50

/** The groups that the signed-in person was removed from, the latest one last. */
export function readRemovedGroups(): string[] {
  return readStoredTexts(deviceStorage, STORAGE_KEY)
}

function writeRemovedGroups(conversationIds: readonly string[]): void {
  deviceStorage.write(STORAGE_KEY, JSON.stringify(conversationIds.slice(-MOST_KEPT)))
}

const withoutGroup = (conversationId: string) =>
  readRemovedGroups().filter((id) => id !== conversationId)

export function rememberRemovedGroup(conversationId: string): void {
  if (conversationId) writeRemovedGroups([...withoutGroup(conversationId), conversationId])
}

export function isRemovedGroup(conversationId: string): boolean {
  return readRemovedGroups().includes(conversationId)
}

export function forgetRemovedGroup(conversationId: string): void {
  if (isRemovedGroup(conversationId)) writeRemovedGroups(withoutGroup(conversationId))
}
