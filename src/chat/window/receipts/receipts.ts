import type { ConversationParticipant } from '#core/records/conversation.ts'
import type { ReceiptsSummary } from '#realtime/conversations/conversations-client.ts'
import type { ReadStatus } from '../../message/message-bubble-props.ts'

interface ReadSituation {
  isOwn: boolean
  seenTicksAllowed: boolean
  serverSeq: number | undefined
  peerSeenUpToSeq: number
  peerDeliveredUpToSeq: number
  /** Who hides what they have seen does not learn it of others either. */
  mySeenOff: boolean
}

/** What the ticks beside a message say. */
export function readStatusFor(situation: ReadSituation): ReadStatus {
  const { serverSeq = 0, mySeenOff } = situation
  if (!situation.isOwn || !situation.seenTicksAllowed || !(serverSeq > 0)) return 'sent'
  if (serverSeq <= situation.peerSeenUpToSeq) return mySeenOff ? 'delivered' : 'seen'
  return serverSeq <= situation.peerDeliveredUpToSeq ? 'delivered' : 'sent'
}

export interface ReceiptBreakdown {
  /** False where the service tells how many, but not who. */
  showNames: boolean
  seenBy: ConversationParticipant[]
  deliveredTo: ConversationParticipant[]
  seenCount: number
  deliveredCount: number
}

/** Who has seen one message, and who has only received it. */
export function receiptBreakdown(
  { identitiesWithheld, receipts }: ReceiptsSummary,
  messageSeq: number,
  participants: readonly ConversationParticipant[],
  selfUserId: string | null,
): ReceiptBreakdown {
  const others = receipts.filter(({ userId }) => !selfUserId || userId !== selfUserId)
  const seen = others.filter(({ lastSeenSeq }) => lastSeenSeq >= messageSeq)
  const delivered = others.filter(
    ({ lastSeenSeq, lastDeliveredSeq }) =>
      lastSeenSeq < messageSeq && lastDeliveredSeq >= messageSeq,
  )
  const peopleOf = (list: typeof receipts) =>
    identitiesWithheld
      ? []
      : list
          .filter(({ userId }) => userId)
          .map(({ userId }) => participants.find((each) => each.userId === userId) ?? { userId })
  return {
    showNames: !identitiesWithheld,
    seenBy: peopleOf(seen),
    deliveredTo: peopleOf(delivered),
    seenCount: seen.length,
    deliveredCount: delivered.length,
  }
}
