import type { Write } from '#core/writes/create-writes.ts'
import { CannotTellError } from '#core/writes/press.ts'
import type { FinanceClient } from './finance-api.ts'
import { normaliseSheba } from './sheba.ts'

/** Registers the account that money is paid to. The service shows only its last four digits. */
export function payoutAccountWrite(
  api: Pick<FinanceClient, 'income' | 'setPayoutAccount'>,
  typed: string,
): Write<unknown, string | undefined, string> {
  const last4 = normaliseSheba(typed).slice(-4)
  const shown = async () => (await api.income()).payoutAccount?.shebaLast4
  return {
    carries: typed,
    // A wrong number that arrives late would take the place of the right one, and nobody could tell.
    second: 'harm',
    known: shown,
    send: () => api.setPayoutAccount(typed),
    async find({ known }) {
      if (known === last4) throw new CannotTellError('The account before ends alike')
      return (await shown()) === last4
    },
  }
}
