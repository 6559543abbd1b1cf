import type { Ground } from '../../ground/ground.ts'
import { HOUR_MS } from '../../lumeth/store.ts'
import { MARYAM } from '../../testing/people.ts'
import { createLedger } from '../ledger.ts'

/** Maryam's first withdrawal came back, and her second arrived. Nobody else has an account yet. */
export function seedPayouts(ground: Ground): void {
  const ledger = createLedger(ground)
  const uid = ground.accounts.byPhone(MARYAM)?.uid ?? ''
  const daysAgo = (days: number) => new Date(ground.clock.now() - days * 24 * HOUR_MS).toISOString()
  const withdraw = (days: number) => ledger.withdraw(uid, 300_000, daysAgo(days)).id

  ledger.setAccount(uid, '4172')
  ledger.decide(withdraw(28), 'rejected', 'نام صاحب حساب با نام شما یکی نبود.', daysAgo(26))
  ledger.decide(withdraw(25), 'paid', undefined, daysAgo(23))
}
