import { useEffect, useState } from 'react'
import { useSearchParams } from 'react-router'
import { createStore, useStore } from 'zustand'
import { samePersonCheck } from '#core/session/same-person.ts'
import { oneOf } from '#lib/readers.ts'
import { useLatest } from '#ui/use-latest.ts'
import { eventsApiError } from '../api/events-api.ts'
import { type PaymentReturn, readPaymentReturn, stripPaymentReturn } from './hand-off.ts'

const PAID_IN_VAIN = ['paid_but_full', 'paid_but_closed'] as const

export type PaymentReturnKind = 'failed' | 'pending' | (typeof PAID_IN_VAIN)[number]

/**
 * The returns from the bank that reach one page. An address proves no payment: only `complete`,
 * which asks the service, does.
 */
export function createPaymentReturns(complete: () => Promise<unknown>) {
  const store = createStore(() => ({ kind: null as PaymentReturnKind | null, waiting: 0 }))
  const handled = new Map<string, PaymentReturn['result']>()
  const isSamePerson = samePersonCheck()
  let queue = Promise.resolve()

  async function finish(orderId: string) {
    let kind: PaymentReturnKind | null = null
    try {
      if (isSamePerson()) await complete()
    } catch (error) {
      kind = oneOf(PAID_IN_VAIN, eventsApiError(error).code?.toLowerCase()) ?? 'pending'
      // Whoever is told to try again may well come back with the same order.
      if (kind === 'pending') handled.delete(orderId)
    }
    store.setState(({ waiting }) => ({ kind, waiting: waiting - 1 }))
  }

  return {
    store,
    close: () => store.setState({ kind: null }),
    arrive({ orderId, result }: PaymentReturn) {
      const before = handled.get(orderId)
      // A bank may let somebody pay for an order that has failed once.
      if (before === 'paid' || before === result) return
      handled.set(orderId, result)
      if (result === 'failed') return store.setState({ kind: 'failed' })
      store.setState(({ waiting }) => ({ kind: null, waiting: waiting + 1 }))
      queue = queue.then(() => finish(orderId))
    },
  }
}

/**
 * Takes `order` and `result` out of the address and completes each paid order once, as soon as the
 * page is `ready`. `complete` repeats the join or the registration, says what became of it, and
 * rejects unless the service agreed. The page must be keyed by its room or event, and count
 * `completing` as busy; `kind` and `close` are for its `PaymentReturnSheet`.
 */
export function usePaymentReturn(page: { ready: boolean; complete: () => Promise<unknown> }) {
  const latest = useLatest(page.complete)
  const [returns] = useState(() => createPaymentReturns(() => latest.current()))
  const [query, setQuery] = useSearchParams()

  useEffect(() => {
    const arrived = readPaymentReturn(query)
    // Until the page is ready, the address alone holds the order, should somebody reload.
    if (!arrived || (arrived.result === 'paid' && !page.ready)) return
    setQuery(stripPaymentReturn(query), { replace: true })
    returns.arrive(arrived)
  }, [query, setQuery, returns, page.ready])

  const { kind, waiting } = useStore(returns.store)
  return { kind, completing: waiting > 0, close: returns.close }
}
