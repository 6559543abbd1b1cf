import { useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useStore } from 'zustand'
import { noteOrder } from '#core/account/orders.ts'
import { madeFrom } from '#core/http/failure.ts'
import type { Saved } from '#core/writes/create-writes.ts'
import { writes } from '#core/writes/writes.ts'
import { fieldsOf, textOf } from '#lib/readers.ts'
import { toast } from '#ui/toast.ts'
import { type RoomWrite, useRoomWrite } from '../use-room-write.ts'
import { openPaymentUrl, PaymentRequired, PriceChangedError } from './hand-off.ts'
import { kindOfFailure, STEMS } from './payment-return.ts'

/** What a write carries that completes what was paid for at the bank. */
export const PAID = 'paid'

/** Where to pay, if that is what came of a write. */
const bankIn = (result: unknown) => textOf(fieldsOf(result).paymentUrl)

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

interface Asking<Answer> extends RoomWrite<void, Answer> {
  /** The price that stands beside the button; 0 where it says that this is free. */
  priceToman: number | undefined
}

/**
 * The writes of one record that may cost money. `onAccepted`: the service has agreed to what a write `carries`, or
 * asks for money first.
 */
export function usePaidWrite(subject: string, onAccepted?: (carries: unknown) => void) {
  const { t } = useTranslation('rooms', { keyPrefix: 'payment' })
  const isCompleting = useStore(
    writes.store,
    (state) => state.writes.get(subject)?.carries === PAID,
  )
  const isCalledOff = useRef(false)
  const [toldPrice, setToldPrice] = useState<number>()
  const { write, ...progress } = useRoomWrite(subject, {
    // The sheet of the payment tells of a completion that fails.
    hasPlace: isCompleting,
    onSaved({ carries, result, isWanted }: Saved) {
      const bank = bankIn(result)
      if (bank && isCalledOff.current) return
      onAccepted?.(carries)
      // Who has moved on may be writing by now, and is not pulled away to the bank.
      if (!bank || !isWanted) return
      noteOrder(textOf(fieldsOf(result).orderId))
      openPaymentUrl(bank)
    },
    // Whoever presses once more hears what the earlier press has done.
    onEarlier({ done }: Saved) {
      if (done) toast.success(done)
      return true
    },
  })
  return {
    ...progress,
    write,
    /**
     * The price that a notice has named. An order may keep it, whatever the page says. It is for the `value` of each
     * button that asks: the second half of a double press must not agree to a price that the first has brought.
     */
    toldPrice,
    /**
     * Sends what may lead to the bank, and costs nothing by itself. Not while nobody knows what became of an
     * earlier payment: somebody would pay twice. Nobody is led to pay another price than one they have read.
     */
    ask<Answer>({ send, find, done, priceToman, ...one }: Asking<Answer>): Promise<void> {
      let payment: PaymentRequired | null = null
      isCalledOff.current = false
      return write<void, Answer | PaymentRequired>({
        ...one,
        second: progressOf(subject)?.trouble?.one.carries === PAID ? 'harm' : 'nothing',
        send: (id) =>
          send(id).catch((failure) => {
            const asked = PaymentRequired(failure)
            const price = Math.trunc(asked?.priceToman ?? 0)
            if (price && priceToman !== undefined && ![priceToman, toldPrice].includes(price)) {
              setToldPrice(price)
              throw madeFrom(failure, new PriceChangedError(price))
            }
            payment = asked
            return payment ?? Promise.reject(failure)
          }),
        // Who was asked for money has changed nothing yet that an older press could replace.
        find: async (sought) => payment ?? find?.(sought),
        done(result) {
          if (bankIn(result)) return ''
          return typeof done === 'function' ? done(result as Answer) : (done ?? '')
        },
      })
    },
    /** For "Not now": what was asked may still come about, but leads to no bank. */
    callOff(): void {
      isCalledOff.current = true
    },
    /**
     * Completes what was paid for. Rejects with its failure, of which `usePaymentReturn` then tells. Doing it
     * twice is harmless: the service knows what was paid.
     */
    async complete<Answer>(
      one: Omit<RoomWrite<void, Answer>, 'carries' | 'failed'>,
    ): Promise<void> {
      // Whoever left the page and is back finds the completion that it has begun.
      const isUnderWay = progressOf(subject)?.carries === PAID && (await hasRun(subject))
      if (!isUnderWay) {
        // Whoever has left the page reads this, and must not take it for a refusal after having paid.
        const failed = (failure: unknown) => t(`${STEMS[kindOfFailure(failure)]}Title`)
        const second = 'double'
        await write({ ...one, carries: PAID, second, failed, unsure: failed })
      }
      const left = progressOf(subject)
      if (left && left.phase !== 'reading') throw left.trouble?.failure
    },
  }
}
