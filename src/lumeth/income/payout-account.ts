import type { Write } from '#core/writes/create-writes.ts'
import type { FinanceClient } from './finance-api.ts'
import { normaliseSheba } from './sheba.ts'

type Api = Pick<FinanceClient, 'income' | 'setPayoutAccount'>

/** Registers the account that money is paid to, of which the service shows the last four digits only. */
export function payoutAccountWrite(
  api: Api,
  typed: string,
): Write<unknown, string | undefined, string> {
  const last4 = normaliseSheba(typed).slice(-4)
  const shown = async () => (await api.income()).payoutAccount?.shebaLast4
  return {
    carries: typed,
    // A wrong number that lands late would take the place of the right one, and nobody could tell.
    second: 'harm',
    known: shown,
    send: () => api.setPayoutAccount(typed),
    find: async (before) => before !== last4 && (await shown()) === last4,
  }
}
