import type { Clock } from '#core/page/clock.ts'

const REMEMBERED_MS = 300_000

/** Messages taken from this device a short while ago: a reading that is slow must not return them. */
export function createDeletedMessages(clock: Clock) {
  const deletions = new Map<string, number>()
  const isOver = (deletedAt: number) => clock.now() - deletedAt > REMEMBERED_MS

  return {
    markRecentlyDeleted(messageId: string): void {
      if (!messageId) return
      for (const [id, deletedAt] of deletions) if (isOver(deletedAt)) deletions.delete(id)
      deletions.set(messageId, clock.now())
    },
    isRecentlyDeleted(messageId: string): boolean {
      const deletedAt = deletions.get(messageId)
      return deletedAt !== undefined && !isOver(deletedAt)
    },
    /** The service still has the message. */
    unmarkDeleted(messageId: string): void {
      deletions.delete(messageId)
    },
    clear: () => deletions.clear(),
  }
}

export type DeletedMessages = ReturnType<typeof createDeletedMessages>
