import type { Withdrawal } from './finance-api.ts'

export const withdrawalTone = (status: Withdrawal['status']) =>
  (({ paid: 'sage', rejected: 'warning', pending: 'neutral' }) as const)[status]

/** A request has no id of ours: it is known by being new, and of that amount. */
export function newWithdrawal(before: Withdrawal[], now: Withdrawal[], amountToman: number) {
  const known = new Set(before.map(({ id }) => id))
  return now.find((one) => !known.has(one.id) && one.amountToman === amountToman) ?? null
}
