import type { Room } from './room.ts'

/** How long newcomers are gathered: each change of the list draws every screen of the room again. */
const GATHER_MS = 250

/** Lists a newcomer at once, and those who follow on their heels together. */
export function gatherArrivals({ life, wire }: Room, list: (userIds: string[]) => void) {
  const waiting = new Set<string>()
  let isGathering = false

  function flush(): void {
    if (waiting.size === 0) return
    const userIds = [...waiting]
    waiting.clear()
    list(userIds)
  }

  function gather(): void {
    isGathering = waiting.size > 0
    if (!isGathering) return
    flush()
    life.after(wire.clock, GATHER_MS, gather)
  }

  return {
    add(userId: string): void {
      waiting.add(userId)
      if (!isGathering) gather()
    },
    /** Lists at once whoever still waits: other news may be about one of them. */
    flush,
  }
}
