import { newInList } from '#core/writes/new-in-list.ts'
import type { Withdrawal } from './finance-api.ts'

/** Longer than a browser waits before it sends again what was cut off. */
const ONE_MOMENT_MS = 60_000

export const withdrawalTone = (status: Withdrawal['status']) =>
  (({ paid: 'sage', rejected: 'warning', pending: 'neutral' }) as const)[status]

/** A request has no id of ours: it is known by being new, and of that amount. */
export const newWithdrawal = (read: () => Promise<Withdrawal[]>, amountToman: number) =>
  newInList(read, (one) => one.amountToman === amountToman)

/**
 * A withdrawal that was asked for twice at one moment, perhaps by the browser alone. It is the one that
 * still waits: support can stop it, also once the other is paid.
 */
export function doubleWithdrawal(all: Withdrawal[]): Withdrawal | null {
  const isDoubleOf = (one: Withdrawal) => (other: Withdrawal) =>
    other !== one &&
    other.status !== 'rejected' &&
    other.amountToman === one.amountToman &&
    Math.abs(Date.parse(other.requestedAt) - Date.parse(one.requestedAt)) < ONE_MOMENT_MS
  return all.find((one) => one.status === 'pending' && all.some(isDoubleOf(one))) ?? null
}
