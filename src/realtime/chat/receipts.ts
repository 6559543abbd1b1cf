import { create } from 'zustand'
import { onSignOut } from '#core/session/on-sign-out.ts'
import type { MemberReceipt } from '../conversations/conversations-client.ts'

type Sequences = ReadonlyMap<string, number>

interface ReceiptsState {
  /** How far the furthest other member has got, by conversation. They only rise. */
  peerSeenUpToSeq: Sequences
  peerDeliveredUpToSeq: Sequences
  setPeerSeen(conversationId: string, seq: number): void
  setPeerDelivered(conversationId: string, seq: number): void
  hydrateReceipts(
    conversationId: string,
    receipts: readonly MemberReceipt[],
    selfId: string | null | undefined,
  ): void
}

/** The same map where nothing rises, so that nothing is drawn again. */
function raised(sequences: Sequences, conversationId: string, seq: number): Sequences {
  const isHigher = Number.isFinite(seq) && seq > (sequences.get(conversationId) ?? 0)
  return isHigher ? new Map(sequences).set(conversationId, seq) : sequences
}

export function createReceiptsStore() {
  return create<ReceiptsState>()((set, get) => {
    function raise(conversationId: string, seen: number, delivered: number): void {
      const before = get()
      const peerSeenUpToSeq = raised(before.peerSeenUpToSeq, conversationId, seen)
      const peerDeliveredUpToSeq = raised(before.peerDeliveredUpToSeq, conversationId, delivered)
      const isSame =
        peerSeenUpToSeq === before.peerSeenUpToSeq &&
        peerDeliveredUpToSeq === before.peerDeliveredUpToSeq
      if (!isSame) set({ peerSeenUpToSeq, peerDeliveredUpToSeq })
    }

    return {
      peerSeenUpToSeq: new Map(),
      peerDeliveredUpToSeq: new Map(),
      setPeerSeen: (conversationId, seq) => raise(conversationId, seq, seq),
      setPeerDelivered: (conversationId, seq) => raise(conversationId, 0, seq),
      hydrateReceipts(conversationId, receipts, selfId) {
        const others = receipts.filter(({ userId }) => !selfId || userId !== selfId)
        const seen = Math.max(0, ...others.map(({ lastSeenSeq }) => lastSeenSeq))
        const delivered = Math.max(seen, ...others.map(({ lastDeliveredSeq }) => lastDeliveredSeq))
        raise(conversationId, seen, delivered)
      },
    }
  })
}

export type ReceiptsStore = ReturnType<typeof createReceiptsStore>

/** What the ticks beside one's own messages show. */
export const useReceiptsStore = createReceiptsStore()

onSignOut('stores', () => useReceiptsStore.setState(useReceiptsStore.getInitialState()))
