import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { checkedWrite } from '#lib/checked-write.ts'
import { useLoader } from '#ui/screen/use-loader.ts'
import { parseToman } from '#ui/text/money.ts'
import { toast } from '#ui/toast.ts'
import { mayHaveArrived } from '../api/errors.ts'
import { useAction } from '../use-action.ts'
import {
  type HostIncome,
  hostFinanceApi,
  type Withdrawal,
  WithdrawalRefusedError,
} from './finance-api.ts'
import { isValidSheba, normaliseSheba } from './sheba.ts'
import { newWithdrawal } from './withdrawals.ts'

type ShebaProblem = 'income.shebaInvalid' | 'income.shebaFailed' | 'care.unsure'

type WithdrawalProblem =
  | 'income.invalidAmount'
  | 'income.failed'
  | 'care.unsure'
  | `income.refused.${WithdrawalRefusedError['code']}`

/** The income, and its two forms, whose fields outlast a reload. */
export function useIncome() {
  const { t } = useTranslation('lumeth')
  const { state, reload, read } = useLoader(hostFinanceApi.income, [])
  const { busy, run } = useAction()
  const [sheba, setSheba] = useState('')
  const [isEditing, setEditing] = useState(false)
  const [shebaProblem, setShebaProblem] = useState<ShebaProblem | null>(null)
  const [amount, setAmount] = useState('')
  const [withdrawalProblem, setWithdrawalProblem] = useState<WithdrawalProblem | null>(null)
  /** The list as it was before a request of which nobody knows what became. */
  const [beforeDoubt, setBeforeDoubt] = useState<Withdrawal[] | null>(null)
  /** A request without an answer may still arrive after it has been looked for. */
  const [wasUnanswered, setUnanswered] = useState(false)

  const saveSheba = ({ payoutAccount: old }: HostIncome) =>
    run(async ({ isSamePerson, isWanted }) => {
      if (!isValidSheba(sheba)) return setShebaProblem('income.shebaInvalid')
      setShebaProblem(null)
      const last4 = normaliseSheba(sheba).slice(-4)
      const { kind } = await checkedWrite(
        // Sending it twice does no harm.
        { isInDoubt: false, isSamePerson },
        () => hostFinanceApi.setPayoutAccount(sheba),
        async () => {
          if (old?.shebaLast4 === last4) throw new Error('Both accounts end alike')
          const { payoutAccount } = await read()
          return payoutAccount?.shebaLast4 === last4 ? payoutAccount : null
        },
        mayHaveArrived,
      )
      if (!isSamePerson()) return
      if (kind !== 'saved') {
        const problem = kind === 'unsure' ? 'care.unsure' : 'income.shebaFailed'
        return isWanted() ? setShebaProblem(problem) : toast.error(t(problem))
      }
      toast.success(t('income.shebaSaved'))
      setSheba('')
      setEditing(false)
      setWithdrawalProblem((now) => (now === 'income.refused.payout_account_missing' ? null : now))
      void reload()
    })

  const withdraw = ({ withdrawals }: HostIncome) =>
    run(async ({ isSamePerson, isWanted }) => {
      const amountToman = parseToman(amount)
      if (!amountToman) return setWithdrawalProblem('income.invalidAmount')
      setWithdrawalProblem(null)
      const before = beforeDoubt ?? withdrawals
      const outcome = await checkedWrite(
        { isInDoubt: wasUnanswered, isSamePerson },
        () => hostFinanceApi.requestWithdrawal(amountToman),
        async () => newWithdrawal(before, (await read()).withdrawals, amountToman),
        mayHaveArrived,
      )
      if (!isSamePerson()) return
      setUnanswered(
        outcome.kind === 'unsure' || (outcome.kind === 'failed' && mayHaveArrived(outcome.failure)),
      )
      setBeforeDoubt(outcome.kind === 'unsure' ? before : null)
      if (outcome.kind !== 'saved') {
        // The balance on the screen may be the reason: another device has drawn on it.
        if (outcome.failure instanceof WithdrawalRefusedError) void reload({ quiet: true })
        const problem = outcome.kind === 'unsure' ? 'care.unsure' : problemOf(outcome.failure)
        return isWanted() ? setWithdrawalProblem(problem) : toast.error(t(problem))
      }
      toast.success(t('income.requested'))
      setAmount('')
      void reload()
    })

  return {
    state,
    reload,
    forms: {
      busy,
      sheba,
      setSheba,
      isEditing,
      setEditing,
      shebaProblem,
      saveSheba,
      amount,
      setAmount,
      /** The next tap settles the request in doubt, and must not be taken for another one. */
      isAmountFixed: busy || beforeDoubt !== null,
      withdrawalProblem,
      withdraw,
    },
  }
}

const problemOf = (failure: unknown): WithdrawalProblem =>
  failure instanceof WithdrawalRefusedError ? `income.refused.${failure.code}` : 'income.failed'

export type IncomeForms = ReturnType<typeof useIncome>['forms']
