import { useCallback, useEffect, useState } from 'react'
import { useLocation, useSearchParams } from 'react-router'
import { createStore, useStore } from 'zustand'
import { endOf, isOwnOrder, noteEnd } from '#core/account/orders.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { oneOf } from '#lib/readers.ts'
import { useLatest } from '#ui/use-latest.ts'
import { eventsApiError } from '../api/events-api.ts'
import { type PaymentReturn, readPaymentReturn, stripPaymentReturn } from './hand-off.ts'

const PAID_IN_VAIN = ['paid_but_full', 'paid_but_closed'] as const

export type PaymentReturnKind = 'failed' | 'pending' | (typeof PAID_IN_VAIN)[number]

/** The beginnings of their texts. */
export const STEMS = {
  failed: 'failed',
  pending: 'pending',
  paid_but_full: 'paidButFull',
  paid_but_closed: 'paidButClosed',
} as const

/** What a completion that has failed says of the payment. */
export const kindOfFailure = (failure: unknown): PaymentReturnKind =>
  oneOf(PAID_IN_VAIN, eventsApiError(failure).code?.toLowerCase()) ?? 'pending'

/**
 * The returns from the bank that reach one page. An address proves no payment: only `complete`,
 * which asks the service, does.
 */
export function createPaymentReturns(complete: () => Promise<unknown>) {
  const store = createStore(() => ({ kind: null as PaymentReturnKind | null, waiting: 0 }))
  const underWay = new Set<string>()
  const isSamePerson = samePersonCheck()
  let newest = ''
  let queue = Promise.resolve()

  async function finish(orderId: string) {
    let kind: PaymentReturnKind | null = null
    try {
      if (isSamePerson()) await complete()
    } catch (error) {
      kind = kindOfFailure(error)
    }
    underWay.delete(orderId)
    if (kind !== 'pending' && isSamePerson()) noteEnd(orderId, 'paid')
    store.setState(({ waiting }) => ({ kind, waiting: waiting - 1 }))
  }

  function begin(orderId: string, kind: PaymentReturnKind | null): void {
    if (underWay.has(orderId)) return
    underWay.add(orderId)
    newest = orderId
    store.setState(({ waiting }) => ({ kind, waiting: waiting + 1 }))
    queue = queue.then(() => finish(orderId))
  }

  /** A bank may let somebody pay for an order that has failed once. */
  function hasEnded({ orderId, result }: PaymentReturn): boolean {
    const end = endOf(orderId)
    return end === 'paid' || end === result
  }

  return {
    store,
    hasEnded,
    close: () => store.setState({ kind: null }),
    arrive(arrived: PaymentReturn) {
      const { orderId, result } = arrived
      if (hasEnded(arrived)) return
      if (result === 'paid') return begin(orderId, null)
      noteEnd(orderId, result)
      store.setState({ kind: 'failed' })
    },
    /** The newest order is completed, perhaps long after nobody could tell. */
    settle() {
      if (newest) noteEnd(newest, 'paid')
      store.setState({ kind: null })
    },
    /** Completes once more what the bank had not confirmed. Its sheet stays open meanwhile. */
    checkAgain: () => begin(newest, 'pending'),
  }
}

/**
 * Completes the order that the address names, once the page `isRead`. It stays there until that has ended or
 * somebody closes the sheet, so that a reload completes it once more. `complete` repeats the join or the
 * registration, which does no harm twice, says what became of it, and rejects unless the service agreed.
 * `hasPrice`: unknown where the page could not be read. A crafted address must bring nobody into what is free, but
 * what somebody has paid for may have become free meanwhile.
 * The page must be keyed by its room or event, and count `completing` as busy; the others are for its
 * `PaymentReturnSheet`.
 */
export function usePaymentReturn(page: {
  isRead: boolean
  hasPrice: boolean | undefined
  complete: () => Promise<unknown>
}) {
  const latest = useLatest(page.complete)
  const [returns] = useState(() => createPaymentReturns(() => latest.current()))
  const [query, setQuery] = useSearchParams()
  const location = useLocation()
  const { kind, waiting } = useStore(returns.store)
  const arrived = readPaymentReturn(query)
  const { orderId, result } = arrived ?? {}
  const isOver = arrived !== null && returns.hasEnded(arrived)
  const isReady = page.isRead && (page.hasPrice || isOwnOrder(orderId ?? ''))
  const forget = useCallback(
    () => setQuery(stripPaymentReturn(query), { replace: true }),
    [query, setQuery],
  )

  useEffect(() => {
    if (orderId && result && (result === 'failed' || isReady)) {
      returns.arrive({ orderId, result })
    }
  }, [orderId, result, returns, isReady])

  // A second tap on the bank's link may bring back the address that was just left, unchanged to React.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each step to the address has a location of its own.
  useEffect(() => {
    if (isOver) forget()
  }, [isOver, forget, location])

  return {
    kind,
    completing: waiting > 0,
    checkAgain: returns.checkAgain,
    settle: returns.settle,
    close() {
      returns.close()
      if (arrived) forget()
    },
  }
}

export type PaymentReturns = ReturnType<typeof usePaymentReturn>
