import { create } from 'zustand'

interface BlockedEvent {
  blockedUserId?: string
}

type Hearing = (listener: (event: BlockedEvent) => void) => () => void

interface BlockStatusParts {
  onUserBlocked: Hearing
  onUserUnblocked: Hearing
  getBlockStatus(userId: string): Promise<boolean>
  /** This and `unblockUser` end once the change is certain; otherwise their error can be shown. */
  blockUser(userId: string): Promise<void>
  unblockUser(userId: string): Promise<void>
  showError(text: string): void
  samePersonCheck(): () => boolean
}

/** Whether the signed-in person has blocked somebody. What they wish shows at once. */
export function createBlockStatus(peerUserId: string, parts: BlockStatusParts) {
  const useStatus = create<{ blockedByMe: boolean }>()(() => ({ blockedByMe: false }))
  const show = (blockedByMe: boolean) => useStatus.setState({ blockedByMe })
  /** What the service has last said. */
  let known = false
  let isHeard = false
  let runningWishes = 0

  function learn(blockedByMe: boolean): void {
    known = blockedByMe
    isHeard = true
    if (runningWishes === 0) show(known)
  }

  async function wish(blockedByMe: boolean, fulfil: (userId: string) => Promise<void>) {
    const isSamePerson = parts.samePersonCheck()
    runningWishes++
    show(blockedByMe)
    try {
      await fulfil(peerUserId)
      learn(blockedByMe)
      return true
    } catch (error) {
      if (!isSamePerson()) return false
      // The answer was lost, but not the news.
      if (known === blockedByMe) return true
      parts.showError((error as Error).message)
      return false
    } finally {
      runningWishes--
      if (runningWishes === 0) show(known)
    }
  }

  return {
    useStatus,

    /** Follows what happens here and on the person's other devices; returns how to stop. */
    watch(): () => void {
      const hearing = (blockedByMe: boolean) => (event: BlockedEvent) => {
        if (event.blockedUserId === peerUserId) learn(blockedByMe)
      }
      const stops = [parts.onUserBlocked(hearing(true)), parts.onUserUnblocked(hearing(false))]
      isHeard = false
      parts.getBlockStatus(peerUserId).then(
        (blockedByMe) => {
          if (!isHeard) learn(blockedByMe)
        },
        () => undefined,
      )
      return () => {
        for (const stop of stops) stop()
      }
    },

    /** False when the person could not be blocked; why not has been said by then. */
    block: () => wish(true, parts.blockUser),
    unblock: () => wish(false, parts.unblockUser),
  }
}
