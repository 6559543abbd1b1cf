import { writes } from '#core/writes/writes.ts'
import { type RoomWrite, useRoomWrite } from '../use-room-write.ts'

/** What a write carries that completes what was paid for at the bank. */
const PAID = 'paid'

/** The writes of one record that may cost money. */
export function usePaidWrite(subject: string) {
  const asking = useRoomWrite(subject)
  // The sheet of the payment tells of a completion that fails.
  const completion = useRoomWrite(subject, { hasPlace: true })
  return {
    ...asking,
    /**
     * Sends what may lead to the bank, and costs nothing by itself. Not while nobody knows what became of an
     * earlier payment: somebody would pay twice.
     */
    ask<Answer>(one: RoomWrite<void, Answer>): Promise<void> {
      const second = asking.carries === PAID ? 'harm' : 'nothing'
      return asking.write({ ...one, second, mayCost: true })
    },
    /** Completes what was paid for. Rejects with its failure, of which `usePaymentReturn` then tells. */
    async complete<Answer>(one: RoomWrite<void, Answer>): Promise<void> {
      await completion.write({ ...one, carries: PAID, second: 'harm' })
      const left = writes.store.getState().writes.get(subject)
      if (left) throw (left.failure as { failure?: unknown } | null)?.failure
    },
  }
}
