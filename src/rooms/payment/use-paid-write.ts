import { useTranslation } from 'react-i18next'
import { writes } from '#core/writes/writes.ts'
import { type RoomWrite, useRoomWrite } from '../use-room-write.ts'
import { kindOfFailure, STEMS } from './payment-return.ts'

/** What a write carries that completes what was paid for at the bank. */
const PAID = 'paid'

const progressOf = (subject: string) => writes.store.getState().writes.get(subject)

/** Waits for the end of a write that runs. Tells whether there was one. */
function hasRun(subject: string): Promise<boolean> {
  const isRunning = () => progressOf(subject)?.phase === 'running'
  if (!isRunning()) return Promise.resolve(false)
  return new Promise((resolve) => {
    const leave = writes.store.subscribe(() => {
      if (isRunning()) return
      leave()
      resolve(true)
    })
  })
}

/** The writes of one record that may cost money. */
export function usePaidWrite(subject: string) {
  const { t } = useTranslation('rooms', { keyPrefix: 'payment' })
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
    /**
     * Completes what was paid for. Rejects with its failure, of which `usePaymentReturn` then tells. Doing it
     * twice is harmless: the service knows what was paid.
     */
    async complete<Answer>(one: Omit<RoomWrite<void, Answer>, 'failed'>): Promise<void> {
      // Whoever left the page and is back finds the completion that it has begun.
      const isUnderWay = progressOf(subject)?.carries === PAID && (await hasRun(subject))
      if (!isUnderWay) {
        // Whoever has left the page reads this, and must not take it for a refusal after having paid.
        const failed = (failure: unknown) => t(`${STEMS[kindOfFailure(failure)]}Title`)
        await completion.write({ ...one, carries: PAID, second: 'double', failed })
      }
      const left = progressOf(subject)
      if (left) throw (left.failure as { failure?: unknown } | null)?.failure
    },
  }
}
