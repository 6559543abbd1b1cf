import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { noteOrder, payerOf } from '#core/account/orders.ts'
import { HttpError } from '#core/http/http-client.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { PaymentRequired, readPaymentReturn, stripPaymentReturn } from './hand-off.ts'
import { createPaymentReturns } from './payment-return.ts'

const refusal = (status: number, data: unknown) => new HttpError('Refused', { status, data })
const BANK = 'https://bank.test/pay'

test.each([
  [
    402,
    { paymentUrl: BANK, orderId: 'o1', priceToman: 10.5 },
    { paymentUrl: BANK, orderId: 'o1', priceToman: 10.5 },
  ],
  [
    402,
    { message: { payment_url: BANK, order_id: '', price_toman: 0 } },
    { paymentUrl: BANK, orderId: null, priceToman: null },
  ],
  [402, { paymentUrl: 'javascript:alert(1)' }, null],
  [402, { paymentUrl: '/pay' }, null],
  [403, { paymentUrl: BANK }, null],
])('%i with %j leads to %j', (status, body, payment) => {
  expect(PaymentRequired(refusal(status, body))).toEqual(payment)
})

test('only an order with a known result is a return, and the rest of the address stays', () => {
  const query = new URLSearchParams('a=1&order=o1&result=paid&b=2')
  expect(readPaymentReturn(query)).toEqual({ orderId: 'o1', result: 'paid' })
  expect(String(stripPaymentReturn(query))).toBe('a=1&b=2')
  for (const other of ['order=&result=paid', 'order=o1&result=PAID']) {
    expect(readPaymentReturn(new URLSearchParams(other))).toBeNull()
  }
})

describe('returns from the bank', () => {
  function setUp() {
    const complete = vi.fn(async () => {})
    const returns = createPaymentReturns(complete)
    async function arrive(orderId: string, result: 'paid' | 'failed' = 'paid') {
      returns.arrive({ orderId, result })
      await new Promise((resolve) => setTimeout(resolve))
      return returns.store.getState()
    }
    return { complete, returns, arrive }
  }

  beforeEach(() => {
    const kept = new Map<string, string>()
    vi.stubGlobal('localStorage', {
      getItem: (key: string) => kept.get(key) ?? null,
      setItem: (key: string, value: string) => void kept.set(key, value),
    })
  })
  afterEach(() => void vi.unstubAllGlobals())

  test('each paid order is completed once, whichever page its address opens', async () => {
    const { complete, returns, arrive } = setUp()
    returns.arrive({ orderId: 'o1', result: 'paid' })
    expect(returns.store.getState().waiting).toBe(1)
    await arrive('o1')
    expect(await arrive('o1', 'failed')).toEqual({ kind: null, waiting: 0 })
    expect(complete).toHaveBeenCalledTimes(1)
    await arrive('o2')
    expect(complete).toHaveBeenCalledTimes(2)
    const later = setUp()
    await later.arrive('o2')
    expect(later.complete).not.toHaveBeenCalled()
  })

  test('an unconfirmed order is checked again under its sheet, and is over once it is confirmed', async () => {
    const { complete, returns, arrive } = setUp()
    complete.mockRejectedValueOnce(new HttpError('No answer'))
    await arrive('o1')
    const order = { orderId: 'o1', result: 'paid' } as const
    expect(returns.hasEnded(order)).toBe(false)
    returns.checkAgain()
    expect(returns.store.getState()).toEqual({ kind: 'pending', waiting: 1 })
    expect(await arrive('o1')).toEqual({ kind: null, waiting: 0 })
    expect([returns.hasEnded(order), complete.mock.calls.length]).toEqual([true, 2])
  })

  test('a failure is said once, and its order can still be paid', async () => {
    const { complete, returns, arrive } = setUp()
    expect((await arrive('o1', 'failed')).kind).toBe('failed')
    returns.close()
    expect((await arrive('o1', 'failed')).kind).toBeNull()
    expect(complete).not.toHaveBeenCalled()
    await arrive('o1')
    expect(complete).toHaveBeenCalledTimes(1)
  })

  test.each([
    [refusal(402, { paymentUrl: BANK }), 'pending', 2],
    [new HttpError('No answer'), 'pending', 2],
    [refusal(409, { error: 'PAID_BUT_FULL' }), 'paid_but_full', 1],
    [refusal(409, { message: { code: 'paid_but_closed' } }), 'paid_but_closed', 1],
  ])('%s shows %s; coming back again makes %i tries', async (error, kind, tries) => {
    const { complete, arrive } = setUp()
    complete.mockRejectedValueOnce(error)
    expect((await arrive('o1')).kind).toBe(kind)
    await arrive('o1')
    expect(complete).toHaveBeenCalledTimes(tries)
  })

  test.each(['o1', ''])('order "%s" is its payer’s until it is paid for', async (named) => {
    useAuthStore.setState({ userId: 'payer' })
    const { arrive } = setUp()
    noteOrder(named)
    useAuthStore.setState({ userId: 'next' })
    expect(payerOf('o1')).toBe('payer')
    useAuthStore.setState({ userId: 'payer' })
    await arrive('o1', 'failed')
    expect(payerOf('o1')).toBe('payer')
    await arrive('o1')
    expect([payerOf('o1'), payerOf('o2')]).toEqual(['', ''])
    expect(localStorage.getItem('quorel_ended_orders')).not.toContain('payer')
  })

  test('nothing is completed for the next person', async () => {
    const { complete, arrive } = setUp()
    useAuthStore.setState({ userId: 'next' })
    expect((await arrive('o1')).waiting).toBe(0)
    expect(complete).not.toHaveBeenCalled()
  })
})
