import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { changeHeld } from '#core/cache/held-reads.ts'
import { queryClient } from '#core/cache/query-client.ts'
import { readAgain } from '#core/cache/read-again.ts'
import { useLoader } from '#ui/screen/use-loader.ts'
import { parseToman } from '#ui/text/money.ts'
import { toast } from '#ui/toast.ts'
import { useWrite } from '#ui/use-write.ts'
import { lumethKeys } from '../keys.ts'
import {
  type HostIncome,
  hostFinanceApi,
  type Withdrawal,
  WithdrawalRefusedError,
} from './finance-api.ts'
import { payoutAccountWrite } from './payout-account.ts'
import { isValidSheba } from './sheba.ts'
import { newWithdrawal } from './withdrawals.ts'

const refresh = () => readAgain(lumethKeys.income)

/** The income, and its two forms, whose fields outlast a reload. */
export function useIncome() {
  const { state, reload } = useLoader(lumethKeys.income, hostFinanceApi.income)
  const payout = usePayoutForm()
  // A withdrawal may have been refused for want of an account.
  const account = useAccountForm(payout.forgetProblem)
  // The account says where the money goes: neither is sent while the other is on its way.
  const isSending = [account, payout].some(({ isBusy, isStill }) => isBusy && isStill)
  return { state, reload, forms: { isSending, account, payout } }
}

/** What a form holds of a write: nothing of one that is saved, while that is read again. */
function unsaved(write: { carries: string | undefined; isStill: boolean; hasFailed: boolean }) {
  return write.isStill || write.hasFailed ? write.carries : undefined
}

function useAccountForm(onChanged: () => void) {
  const { t } = useTranslation('lumeth')
  const [typed, setTyped] = useState<string | null>(null)
  /** Null until a button is pressed: whoever comes back finds a number that is not saved yet. */
  const [isOpen, setOpen] = useState<boolean | null>(null)
  const [isInvalid, setInvalid] = useState(false)
  const saving = useWrite<unknown, string>('payout account', {
    about: t('income.payout'),
    failed: t('income.shebaFailed'),
    unsure: t('care.unsureRequest'),
    onSaved({ carries }) {
      toast.success(t('income.shebaSaved'))
      setTyped((now) => (now === carries ? null : now))
      setOpen(false)
      onChanged()
    },
  })
  const { isStill, isBusy, isUnsure, problem } = saving
  const sent = unsaved(saving)
  const value = (isStill ? sent : (typed ?? sent)) ?? ''

  function save(): Promise<void> | undefined {
    setInvalid(!isValidSheba(value))
    if (!isValidSheba(value)) return
    return saving.write({ ...payoutAccountWrite(hostFinanceApi, value), refresh })
  }

  return {
    value,
    change(value: string): void {
      setInvalid(false)
      setTyped(value)
    },
    isEditing: isOpen ?? sent !== undefined,
    isBusy,
    isStill,
    isUnsure,
    problem: isInvalid ? t('income.shebaInvalid') : problem,
    save,
    open: () => setOpen(true),
    close() {
      setTyped(value)
      setOpen(false)
      saving.discard()
    },
  }
}

function usePayoutForm() {
  const { t } = useTranslation('lumeth')
  const [typed, setTyped] = useState<string | null>(null)
  const [isInvalid, setInvalid] = useState(false)

  const payout = useWrite<Withdrawal, string>('payout', {
    about: t('income.request'),
    failed: (failure) =>
      t(
        failure instanceof WithdrawalRefusedError
          ? `income.refused.${failure.code}`
          : 'income.failed',
      ),
    unsure: t('care.unsureRequest'),
    onSaved({ carries, result }) {
      toast.success(t('income.requested'))
      setTyped((now) => (now === carries ? null : now))
      // Who does not find it here, should the next read fail, would ask for the money again.
      void changeHeld<HostIncome>(queryClient, lumethKeys.income, (income) => ({
        ...income,
        withdrawals: [result, ...income.withdrawals.filter(({ id }) => id !== result.id)],
      }))
    },
  })
  const { isStill, isBusy, isUnsure, problem } = payout
  const sent = unsaved(payout)
  const value = (isStill ? sent : (typed ?? sent)) ?? ''

  function send(): Promise<void> | undefined {
    const amountToman = parseToman(value)
    setInvalid(!amountToman)
    if (!amountToman) return
    const read = async () => (await hostFinanceApi.income()).withdrawals
    return payout.write({
      ...newWithdrawal(read, amountToman),
      carries: value,
      second: 'harm',
      send: () => hostFinanceApi.requestWithdrawal(amountToman),
      refresh,
    })
  }

  return {
    value,
    change(value: string): void {
      setInvalid(false)
      setTyped(value)
    },
    isStill,
    isBusy,
    isUnsure,
    problem: isInvalid ? t('income.invalidAmount') : problem,
    forgetProblem() {
      setTyped(value)
      payout.discard()
    },
    send,
  }
}

export type IncomeForms = ReturnType<typeof useIncome>['forms']
