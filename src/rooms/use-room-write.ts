import { useTranslation } from 'react-i18next'
import { madeFrom } from '#core/http/failure.ts'
import type { Write } from '#core/writes/create-writes.ts'
import { toast } from '#ui/toast.ts'
import { useWrite } from '#ui/use-write.ts'
import { openPaymentUrl, PaymentRequired } from './payment/hand-off.ts'
import './texts.ts'

export interface RoomWrite<Known = void, Answer = unknown>
  extends Omit<Write<Answer, Known>, 'second' | 'find'> {
  /** "nothing" unless given. */
  second?: Write<unknown>['second']
  /** The toast for its success. There is no `answer` where only a look has told of it. */
  done?: string | ((answer?: Answer) => string)
  failed(failure: unknown): string
  /** Whether what was asked for is so. Left out where that cannot be read. */
  find?(known: Known, id: string): Promise<boolean>
  /** The service has agreed, or asks for money first. */
  onAccepted?(): void
  /** A refusal can be the way to the bank. */
  mayCost?: boolean
}

/** What a write brings along to be done at its end: any screen that shows the record may hear of it. */
interface Outcome {
  done: string
  payAt?: string
  onAccepted?(): void
}

interface Options {
  /** Called once the write is saved, if the screen that wrote is still there. */
  onDone?(): void
  /** The screen draws `problem`; without it, a toast tells of a failure. */
  hasPlace?: boolean
  unsure?: string
}

/** The writes of one record of the rooms service. */
export function useRoomWrite(subject: string, { onDone, hasPlace, ...options }: Options = {}) {
  const { t } = useTranslation('rooms')
  const { unsure = t('errors.unsure') } = options
  const { write: register, ...progress } = useWrite<Outcome>(subject, {
    hasNoPlace: !hasPlace,
    failed: (failure) => (failure instanceof Error ? failure.message : unsure),
    unsure,
    onSaved({ result: { done, payAt, onAccepted }, isWanted }) {
      onAccepted?.()
      if (done) toast.success(done)
      // Who has moved on may be writing by now, and is not pulled away to the bank.
      if (isWanted && payAt) openPaymentUrl(payAt)
      else if (isWanted) onDone?.()
    },
  })

  function write<Known = void, Answer = unknown>(one: RoomWrite<Known, Answer>): Promise<void> {
    const { done = '', failed, known, send, find, onAccepted, mayCost, ...rest } = one
    const saved = (answer?: Answer): Outcome => ({
      done: typeof done === 'string' ? done : done(answer),
      onAccepted,
    })
    function tell(failure: unknown): never {
      throw madeFrom(failure, new Error(failed(failure)))
    }
    return register<Known>({
      // Only a look tells a plain refusal from that of a browser's own repetition.
      mayBeEcho: () => true,
      ...rest,
      second: one.second ?? 'nothing',
      known: known && (() => Promise.resolve().then(known).catch(tell)),
      send: (id) =>
        send(id).then(saved, (failure) => {
          const order = mayCost && PaymentRequired(failure)
          return order ? { done: '', payAt: order.paymentUrl, onAccepted } : tell(failure)
        }),
      find: find && (async (before, id) => (await find(before, id)) && saved()),
    })
  }

  return { ...progress, write }
}
