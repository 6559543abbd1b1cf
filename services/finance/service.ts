/*
 * Puts the ledger behind HTTP routes for the caller's own income, bank account and withdrawals.
 * Staff finish waiting withdrawals as paid, while the driver lets a test choose the outcome, a
 * rejection with its reason included.
 */
import { SAME_ORIGIN_BASES } from '../ground/config.ts'
import { Malformed, type Rule, text, wholeNumber } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { route } from '../ground/router.ts'
import type { Service } from '../ground/service.ts'
import { createWindowLife } from '../lumeth/life.ts'
import { createLedger, ledgerSchema } from './ledger.ts'
import { seedPayouts } from './seed/payouts.ts'

/**
 * The form is checked first, since BigInt throws on text that is no number. The country code and
 * check digits move to the end, and the remainder by 97 must be 1: "IR49" and 22 zeros gives
 * 182749, which is 97 × 1884 + 1. A Number could not hold so many digits exactly.
 */
const sheba: Rule<string> = (value, name) => {
  const given = text(/^IR\d{24}$/, 'must be "IR" and 24 digits')(value, name)
  // The check of an IBAN, in which "IR" counts as 1827.
  if (BigInt(`${given.slice(4)}1827${given.slice(2, 4)}`) % 97n !== 1n) {
    throw new Malformed(name, 'must have the right check digits')
  }
  return given
}

/** What hosts have earned, and how it reaches their bank accounts. */
export function createFinance(ground: Ground) {
  const ledger = createLedger(ground)

  return {
    base: SAME_ORIGIN_BASES.finance,
    schema: ledgerSchema,
    seed: seedPayouts,
    routes: createWindowLife(ground).upToDate([
      route('GET', '/me/income', { bearer: true }, ({ caller }) => ledger.incomeOf(caller.uid)),

      route('PUT', '/me/payout-account', { bearer: true, body: { sheba } }, ({ caller, body }) => {
        // The full number is needed only for the check above; just its last four digits reach the
        // ledger.
        ledger.setAccount(caller.uid, body.sheba.slice(-4))
        return ledger.incomeOf(caller.uid)
      }),

      route(
        'POST',
        '/me/withdrawals',
        { bearer: true, body: { amountToman: wholeNumber(1, Number.POSITIVE_INFINITY) } },
        ({ caller, body }) => ledger.withdraw(caller.uid, body.amountToman),
      ),
    ]),
    staff: [{ waiting: ledger.pending, finish: (id) => ledger.decide(id, 'paid') }],
    driver: ({ person }) => ({
      finance: {
        incomeOf: (phone: string) => ledger.incomeOf(person(phone).uid),
        /** Decides all of this person's withdrawals that wait. */
        decide(phone: string, status: 'paid' | 'rejected', reason?: string): void {
          // The list is read once before the first decision, so the updates do not disturb the
          // loop.
          for (const one of ledger.incomeOf(person(phone).uid).withdrawals) {
            if (one.status === 'pending') ledger.decide(one.id, status, reason)
          }
        },
      },
    }),
  } satisfies Service
}
