/*
 * Reads a host's income from the finance service, registers the payout account and asks for
 * withdrawals. Answers come in as unknown data and are read field by field into the types declared
 * here. A number that fails the check is stopped before a request is made, and a refused
 * withdrawal becomes an error with a code. The HTTP client is passed in, so tests can give their
 * own.
 */
import { financeApiBaseUrl } from '#core/config/runtime-config.ts'
import { apiClient } from '#core/http/api-client.ts'
import { madeFrom, statusOf } from '#core/http/failure.ts'
import type { HttpClient } from '#core/http/http-client.ts'
import {
  fieldsOf,
  listOf,
  nonEmptyTextOrNull,
  numberOf,
  oneOf,
  requiredRecord,
  textOf,
  textOrNull,
} from '#lib/readers.ts'
import { lumethCodeOf } from '../api/errors.ts'
import { isValidSheba, normaliseSheba } from './sheba.ts'

export interface IncomeWindow {
  windowId: string
  at: string
  hours: number
  grossToman: number
  commissionToman: number
  netToman: number
}

export interface Withdrawal {
  id: string
  amountToman: number
  status: 'pending' | 'paid' | 'rejected'
  reason: string | null
  requestedAt: string
  decidedAt: string | null
}

export interface HostIncome {
  withdrawableToman: number
  /** Paid by families whose windows are not completed yet. */
  heldToman: number
  windows: IncomeWindow[]
  withdrawals: Withdrawal[]
  payoutAccount: { shebaLast4: string } | null
  minimumToman: number
  /** Working days. */
  settlementDays: number
}

/**
 * The payout form makes a text key of the code, such as income.refused.insufficient, so a code
 * added here needs its text too.
 */
const REFUSALS = ['below_minimum', 'insufficient', 'payout_account_missing'] as const

export class InvalidShebaError extends Error {
  override name = 'InvalidShebaError'
}

export class WithdrawalRefusedError extends Error {
  override name = 'WithdrawalRefusedError'
  readonly code: (typeof REFUSALS)[number]

  constructor(code: (typeof REFUSALS)[number]) {
    super(code)
    this.code = code
  }
}

function incomeWindowOf(value: unknown): IncomeWindow {
  const raw = fieldsOf(value)
  return {
    windowId: textOf(raw.windowId),
    at: textOf(raw.at),
    hours: numberOf(raw.hours),
    grossToman: numberOf(raw.grossToman),
    commissionToman: numberOf(raw.commissionToman),
    netToman: numberOf(raw.netToman),
  }
}

/**
 * A status that is neither paid nor rejected counts as pending, so an unknown one is not shown as
 * settled.
 */
function withdrawalOf(value: unknown): Withdrawal {
  const raw = fieldsOf(value)
  return {
    id: textOf(raw.id),
    amountToman: numberOf(raw.amountToman),
    status: oneOf(['paid', 'rejected'], raw.status) ?? 'pending',
    reason: nonEmptyTextOrNull(raw.reason),
    requestedAt: textOf(raw.requestedAt),
    decidedAt: textOrNull(raw.decidedAt),
  }
}

/**
 * The income and the answer to a new account hold the digits in the same place, so both are read
 * here.
 */
const last4In = (data: unknown) => textOrNull(fieldsOf(fieldsOf(data).payoutAccount).shebaLast4)

export function createFinanceClient(baseUrl: string, http: HttpClient) {
  return {
    async income(): Promise<HostIncome> {
      const raw = requiredRecord((await http.get(`${baseUrl}/me/income`)).data)
      const shebaLast4 = last4In(raw)
      return {
        withdrawableToman: numberOf(raw.withdrawableToman),
        heldToman: numberOf(raw.heldToman),
        windows: listOf(raw.windows, incomeWindowOf),
        withdrawals: listOf(raw.withdrawals, withdrawalOf),
        payoutAccount: shebaLast4 === null ? null : { shebaLast4 },
        minimumToman: numberOf(raw.minimumToman),
        settlementDays: numberOf(raw.settlementDays),
      }
    },

    async setPayoutAccount(typed: string): Promise<{ shebaLast4: string }> {
      if (!isValidSheba(typed)) throw new InvalidShebaError()
      // The check above normalises for itself and returns no number, so it is done again: what is
      // sent has 26 characters, IR and 24 digits.
      const sheba = normaliseSheba(typed)
      const { data } = await http.put(`${baseUrl}/me/payout-account`, { sheba })
      // An answer without the digits still counts as success, and the last four of the number just
      // sent are used. An empty text falls back in the same way.
      return { shebaLast4: last4In(requiredRecord(data ?? {})) || sheba.slice(-4) }
    },

    async requestWithdrawal(amountToman: number): Promise<Withdrawal> {
      try {
        const { data } = await http.post(`${baseUrl}/me/withdrawals`, { amountToman })
        return withdrawalOf(requiredRecord(data))
      } catch (failure) {
        // Only a 409 with a code from REFUSALS is a refusal. Other failures are thrown on as they
        // came, since a lost answer, for one, does not tell whether the money was asked for.
        const code = statusOf(failure) === 409 && oneOf(REFUSALS, lumethCodeOf(failure))
        throw code ? madeFrom(failure, new WithdrawalRefusedError(code)) : failure
      }
    },
  }
}

export type FinanceClient = ReturnType<typeof createFinanceClient>

export const hostFinanceApi = createFinanceClient(financeApiBaseUrl, apiClient)
