import { lookUp } from '#lib/look-up.ts'
import { fieldsOf, textOf } from '#lib/readers.ts'
import { deviceStorage, readStoredRecord, withMemory } from '../page/storage.ts'
import { useAuthStore } from '../session/page-session.ts'

/**
 * The orders that led from this device to the bank: whose each one is, until it is paid for, and how it has ended.
 * Whoever goes back to the bank, or has its page in a second tab, is sent here with them once more, perhaps after
 * somebody else has signed in. So it outlasts a sign-out, and never says what was bought.
 */
const ORDERS = 'quorel_ended_orders'
const device = withMemory(deviceStorage)
/** In place of the id of an order that the service has not named on the way to the bank. */
const UNNAMED = ''

const stored = () => readStoredRecord(device, ORDERS) ?? {}
const keep = (orders: object) => void device.write(ORDERS, JSON.stringify(orders))

/** The account that went to the bank with an order that can still be paid. */
export function payerOf(orderId: string): string {
  const orders = stored()
  return textOf(fieldsOf(lookUp(orders, orderId) ?? orders[UNNAMED]).payer)
}

/** Whether whoever is signed in went to the bank with this very order. */
export const isOwnOrder = (orderId: string) =>
  fieldsOf(lookUp(stored(), orderId)).payer === useAuthStore.getState().userId

export const endOf = (orderId: string) => fieldsOf(lookUp(stored(), orderId)).end

/** To be called on the way to the bank. */
export function noteOrder(orderId = UNNAMED): void {
  keep({ ...stored(), [orderId]: { payer: useAuthStore.getState().userId } })
}

export function noteEnd(orderId: string, end: 'paid' | 'failed'): void {
  const orders = stored()
  // A bank may let somebody pay for an order that has failed once.
  const payer = end === 'failed' ? payerOf(orderId) : undefined
  const wasUnnamed = lookUp(orders, orderId) === undefined
  keep({ ...orders, ...(wasUnnamed && { [UNNAMED]: undefined }), [orderId]: { payer, end } })
}
