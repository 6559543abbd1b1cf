import type { Ground } from '../ground/ground.ts'

export const BANK_BASE = '/bank'

export const ordersSchema = `
  CREATE TABLE bankOrders (
    orderId TEXT PRIMARY KEY, seller TEXT, uid TEXT, subject TEXT, title TEXT,
    amountToman INTEGER, returnUrl TEXT, state TEXT, confirmsLate INTEGER
  ) STRICT;
`

export interface Order {
  orderId: string
  seller: string
  /** Who is to pay. */
  uid: string
  /** What is bought, by the seller's own id for it. */
  subject: string
  /** What the bank's page calls it. */
  title: string
  amountToman: number
  /** Where the bank sends the payer afterwards, with `order` and `result` added. */
  returnUrl: string
  /** "unconfirmed": the payer has paid, and the seller has not heard of it yet. */
  state: 'open' | 'unconfirmed' | 'paid' | 'failed'
  confirmsLate: number
}

type NewOrder = Pick<Order, 'uid' | 'subject' | 'title' | 'amountToman' | 'returnUrl'>

/** Each is called once for an order. */
interface Outcomes {
  onPaid?(order: Order): void
  onFailed?(order: Order): void
}

/** Known by name and not by order, so that an order outlives a restart. */
const sellers = new WeakMap<Ground, Map<string, Outcomes>>()

export const findOrder = ({ db }: Ground, orderId: string) =>
  db.get<Order>('SELECT * FROM bankOrders WHERE orderId = ?', orderId)

export function settleOrder(ground: Ground, order: Order, state: Order['state']): Order {
  const settled = { ...order, state }
  ground.db.run('UPDATE bankOrders SET state = ? WHERE orderId = ?', state, order.orderId)
  const outcomes = sellers.get(ground)?.get(order.seller)
  if (state === 'paid') outcomes?.onPaid?.(settled)
  if (state === 'failed') outcomes?.onFailed?.(settled)
  return settled
}

/** A service's account with the bank. Make it once, in the service's `create…`. */
export function createTill(ground: Ground, seller: string, outcomes: Outcomes = {}) {
  const { db, random } = ground
  sellers.set(ground, (sellers.get(ground) ?? new Map()).set(seller, outcomes))

  const latest = (uid: string, subject: string) =>
    db.get<Order>(
      'SELECT * FROM bankOrders WHERE seller = ? AND uid = ? AND subject = ? ORDER BY rowid DESC',
      seller,
      uid,
      subject,
    )

  /** Whoever asks again gets the order that is still under way, and so cannot pay twice. */
  function open(wanted: NewOrder): Order {
    const last = latest(wanted.uid, wanted.subject)
    if (last?.state === 'unconfirmed') return last
    const orderId = last?.state === 'open' ? last.orderId : `ord_${random.id(16)}`
    const confirmsLate = last?.state === 'open' ? last.confirmsLate : 0
    const order: Order = { ...wanted, orderId, seller, state: 'open', confirmsLate }
    db.put('bankOrders', { ...order })
    return order
  }

  return { open, latest }
}

/** The bank's page for an order; `origin` is that of the call which is being answered. */
export const paymentUrl = (origin: string, orderId: string) =>
  `${origin}${BANK_BASE}/orders/${orderId}`

/** The address of one of the client's screens, on the origin of the page that makes this call. */
export const screenUrl = (call: { headers: Headers; origin: string }, path: string) =>
  (call.headers.get('origin') ?? call.origin) + path
