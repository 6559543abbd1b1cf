import { text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { Refusal, route } from '../ground/router.ts'
import type { Service } from '../ground/service.ts'
import { BANK_BASE, findOrder, type Order, ordersSchema, settleOrder } from './orders.ts'
import { bankPage } from './page.ts'

const params = { orderId: text() }

function wayBack({ returnUrl, orderId, state }: Order): string {
  const url = new URL(returnUrl)
  url.searchParams.set('order', orderId)
  url.searchParams.set('result', state === 'failed' ? 'failed' : 'paid')
  return url.href
}

/** The payment gateway. Other services open its orders through a till. */
export function createBank(ground: Ground) {
  const { db } = ground

  function known(orderId: string): Order {
    const order = findOrder(ground, orderId)
    if (!order) throw new Refusal(404, 'There is no such order')
    return order
  }

  /** An order ends once; whoever comes again is sent back with that end. */
  function finish(order: Order, choice: 'pay' | 'fail'): string {
    if (order.state !== 'open') return wayBack(order)
    const paid = order.confirmsLate ? 'unconfirmed' : 'paid'
    return wayBack(settleOrder(ground, order, choice === 'pay' ? paid : 'failed'))
  }

  const unconfirmed = () =>
    db.all<Order>("SELECT * FROM bankOrders WHERE state = 'unconfirmed' ORDER BY rowid")
  const confirm = (order: Order) => void settleOrder(ground, order, 'paid')

  return {
    base: BANK_BASE,
    schema: ordersSchema,
    routes: [
      route('GET', '/orders/:orderId', { params }, (call) => bankPage(known(call.params.orderId))),
      ...(['pay', 'fail'] as const).map((choice) =>
        route('POST', `/orders/:orderId/${choice}`, { params }, (call) => {
          const Location = finish(known(call.params.orderId), choice)
          return new Response(null, { status: 303, headers: { Location } })
        }),
      ),
    ],
    staff: [
      {
        waiting: () => unconfirmed().map(({ orderId }) => orderId),
        finish: (orderId) => confirm(known(orderId)),
      },
    ],
    driver({ person }) {
      const ordersOf = (phone: string) =>
        db.all<Order>('SELECT * FROM bankOrders WHERE uid = ? ORDER BY rowid', person(phone).uid)

      function openOrderOf(phone: string): Order {
        const order = ordersOf(phone).findLast(({ state }) => state === 'open')
        if (!order) throw new Error(`${phone} has no open order`)
        return order
      }

      return {
        bank: {
          ordersOf,
          /** Presses a button on the page of the newest open order; returns where the bank then leads. */
          pay: (phone: string) => finish(openOrderOf(phone), 'pay'),
          fail: (phone: string) => finish(openOrderOf(phone), 'fail'),
          /** When the newest open order is paid, its seller hears nothing until `confirm`. */
          confirmLate(phone: string): void {
            const { orderId } = openOrderOf(phone)
            db.run('UPDATE bankOrders SET confirmsLate = 1 WHERE orderId = ?', orderId)
          },
          confirm: () => unconfirmed().forEach(confirm),
        },
      }
    },
  } satisfies Service
}
