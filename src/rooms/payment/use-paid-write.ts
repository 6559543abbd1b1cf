import { writes } from '#core/writes/writes.ts'
import { type RoomWrite, useRoomWrite } from '../use-room-write.ts'

/** What a write carries that completes what was paid for at the bank. */
const PAID = 'paid'

/** The writes of one record that may cost money. */
export function usePaidWrite(subject: string) {
  const asking = useRoomWrite(subject)
  // Its failures are told by the sheet of the payment.
  const completion = useRoomWrite(subject, { hasPlace: true })
  return {
    ...asking,
    /**
     * Costs nothing by itself: it only leads to the bank. While it is not known what became of a payment it
     * must not, or somebody pays twice.
     */
    ask<Answer>(one: RoomWrite<void, Answer>): Promise<void> {
      const second = asking.carries === PAID ? 'harm' : 'nothing'
      return asking.write({ ...one, second, mayCost: true })
    },
    /** For `usePaymentReturn`, which tells of a failure: rejects with it. */
    async complete<Answer>(one: RoomWrite<void, Answer>): Promise<void> {
      await completion.write({ ...one, carries: PAID, second: 'harm' })
      const left = writes.store.getState().writes.get(subject)
      if (left) throw (left.failure as { failure?: unknown } | null)?.failure
    },
  }
}
