/*
 * Shows a host the money they have earned and withdrawn, with a form for the account it is paid to
 * and another for asking for a withdrawal. The page calls useIncome once and hands the loaded
 * income and the state of both forms down to the cards, which keep no state of their own. What is
 * typed or pressed goes back through the functions in forms, and a changed income comes down again
 * as new props. The two forms share isSending, so a write on its way in one locks the field and
 * the button of the other.
 */
import { Check, Landmark } from 'lucide-react'
import type { FormEvent, ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { TextField } from '#ui/controls/TextField.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { RowTile } from '#ui/lists/ListRow.tsx'
import { ScreenHeader } from '#ui/screen/ScreenHeader.tsx'
import { statusBarRoom } from '#ui/screen/status-bar-room.ts'
import { Loaded } from '#ui/status/Loaded.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { DotJoined, DotJoinedLines } from '#ui/text/DotJoined.tsx'
import { formatToman } from '#ui/text/money.ts'
import { Eyebrow, MutedText, SectionTitle } from '#ui/text/StyledText.tsx'
import { formatDayMonth, localizeDigits } from '#ui/time/format.ts'
import { formatDecimal } from '../rules/labels.ts'
import type { HostIncome, IncomeWindow, Withdrawal } from './finance-api.ts'
import { type IncomeForms, useIncome } from './use-income.ts'
import { doubleWithdrawal, withdrawalTone } from './withdrawals.ts'
import './texts.ts'

export function HostIncomePage() {
  const { t } = useTranslation('lumeth')
  const navigate = useNavigate()
  // The forms are held here, above Loaded, so what has been typed does not depend on whether the
  // panel is on screen. The rest is the state of the read and its reload, which Loaded takes as
  // they are.
  const { forms, ...income } = useIncome()
  return (
    <main className={`mx-auto w-full max-w-[40rem] ${statusBarRoom('/settings')}`}>
      <ScreenHeader
        title={t('income.title')}
        onBack={() => void navigate('/settings')}
        backLabel={t('income.back')}
      />
      <div className="flex flex-col gap-3 px-gutter pb-10 pt-2">
        <Loaded {...income} lines={5} loading={t('list.loading')} failed={t('income.error')}>
          {(read) => <HostIncomePanel income={read} forms={forms} />}
        </Loaded>
      </div>
    </main>
  )
}

/**
 * Income is what was read last, and forms is what the host is doing about it. The two may differ
 * for a while: payoutAccount still has the old digits while a new number is on its way.
 */
interface PanelProps {
  income: HostIncome
  forms: IncomeForms
}

function HostIncomePanel({ income, forms }: PanelProps) {
  const { t, i18n } = useTranslation('lumeth')
  // Called as a plain function and not used as a component, so it shares the panel's language and
  // needs no hook of its own.
  const balance = (label: string, amount: number, tone: 'sage' | 'plain') => (
    <Card tone={tone} className="flex flex-col justify-between gap-1 px-3.5">
      <MutedText>{label}</MutedText>
      <p className={`text-lead font-bold ${tone === 'sage' ? 'text-sage-text' : 'text-heading'}`}>
        {formatToman(amount, i18n.language)}
      </p>
    </Card>
  )
  return (
    <>
      <div className="grid grid-cols-2 gap-3">
        {balance(t('income.withdrawable'), income.withdrawableToman, 'sage')}
        {balance(t('income.held'), income.heldToman, 'plain')}
      </div>
      <Ledger title={t('income.history')} empty={t('income.historyEmpty')}>
        {income.windows.map((one) => (
          <EarningRow key={one.windowId} earning={one} />
        ))}
      </Ledger>
      <Ledger title={t('income.withdrawals')} empty={t('income.withdrawalsEmpty')}>
        {income.withdrawals.map((one) => (
          <WithdrawalRow key={one.id} withdrawal={one} />
        ))}
      </Ledger>
      <DoubleNotice withdrawals={income.withdrawals} />
      <PayoutCard income={income} forms={forms} />
      <WithdrawalCard income={income} forms={forms} />
    </>
  )
}

/**
 * The children have to be an array, because its length decides between the list and the text for
 * an empty one. Rows bring their own padding, so the card is padded only when it holds that text.
 */
function Ledger(props: { title: string; empty: string; children: ReactNode[] }) {
  const { title, empty, children } = props
  return (
    <section aria-label={title} className="mt-2">
      <Eyebrow as="h2" className="mx-2 mb-2">
        {title}
      </Eyebrow>
      <Card padded={children.length === 0}>
        {children.length === 0 ? (
          <MutedText>{empty}</MutedText>
        ) : (
          // After a year of hosting, the money would else be asked for many screens below.
          <ul
            // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it.
            tabIndex={0}
            className="max-h-[22rem] divide-y divide-hairline overflow-y-auto rounded-card"
          >
            {children}
          </ul>
        )}
      </Card>
    </section>
  )
}

function EarningRow({ earning }: { earning: IncomeWindow }) {
  const { t, i18n } = useTranslation('lumeth')
  const { language } = i18n
  const hours = formatDecimal(earning.hours, language, 2)
  // Each name serves twice: 'gross' gives the text income.gross and the field grossToman. With "as
  // const" the names stay literal, so the type checker refuses one that has no such field in
  // IncomeWindow. The net amount is in bold above and comes again here, to show what it was
  // reckoned from.
  const sums = (['gross', 'commission', 'net'] as const).map(
    (name) => `${t(`income.${name}`)} ${formatToman(earning[`${name}Toman`], language)}`,
  )
  return (
    <li className="px-4 py-2.5">
      <div className="flex flex-wrap justify-between gap-x-3">
        <span className="font-medium">
          <DotJoined
            parts={[formatDayMonth(earning.at, language), t('income.hours', { n: hours })]}
          />
        </span>
        <b className="text-heading">{formatToman(earning.netToman, language)}</b>
      </div>
      <MutedText className="text-caption">
        <DotJoinedLines parts={sums} />
      </MutedText>
    </li>
  )
}

function WithdrawalRow({ withdrawal }: { withdrawal: Withdrawal }) {
  const { t, i18n } = useTranslation('lumeth')
  const { amountToman, requestedAt, status, reason } = withdrawal
  // A reason is shown for a rejected withdrawal only; for another status, or without a reason,
  // this is no element. The bdi keeps a reason in a script of the other direction from disturbing
  // the order of the date and the dot beside it.
  const why = status === 'rejected' && reason && <bdi>{reason}</bdi>
  return (
    <li className="flex items-center gap-3 px-4 py-2.5">
      <div className="min-w-0 flex-1">
        <b className="text-heading">{formatToman(amountToman, i18n.language)}</b>
        <MutedText className="break-words text-caption">
          <DotJoined parts={[formatDayMonth(requestedAt, i18n.language), why]} />
        </MutedText>
      </div>
      <Badge tone={withdrawalTone(status)} icon={status === 'paid' && <Check />}>
        {t(`income.wstatus.${status}`)}
      </Badge>
    </li>
  )
}

/**
 * Takes the whole list, since a withdrawal counts as double only by comparison with the others.
 * Without one nothing is shown. Nothing is cancelled from here: the host is told the amount and
 * led to support.
 */
function DoubleNotice({ withdrawals }: Pick<HostIncome, 'withdrawals'>) {
  const { t, i18n } = useTranslation('lumeth')
  const navigate = useNavigate()
  const double = doubleWithdrawal(withdrawals)
  if (!double) return null
  return (
    <Notice tone="warning" role="status">
      <p>{t('income.double', { amount: formatToman(double.amountToman, i18n.language) })}</p>
      <AppButton size="sm" className="mt-2" onClick={() => void navigate('/support')}>
        {t('income.writeToSupport')}
      </AppButton>
    </Notice>
  )
}

/**
 * Makes the submit handler for both forms. The default is prevented first, busy or not, because
 * the browser would otherwise load the page anew. A submit while busy is dropped and not kept for
 * later, so the host has to press again.
 */
const submitting = (isBusy: boolean, act: () => unknown) => (event: FormEvent) => {
  event.preventDefault()
  if (!isBusy) act()
}

/**
 * Serves either form, as both offer problem and isUnsure. The scroll margin leaves room below the
 * notice when it is scrolled into view.
 */
function Problem({ of: { problem, isUnsure } }: { of: IncomeForms['account' | 'payout'] }) {
  return (
    <ProblemNotice isUnsure={isUnsure} className="scroll-mb-40">
      {problem}
    </ProblemNotice>
  )
}

/**
 * Shows the registered account by its last four digits and swaps the button for a form while
 * isEditing is true. That can be so without a press: if a number is held that is not saved yet,
 * the form is open when the host comes back.
 */
function PayoutCard({ income, forms: { isSending, account: form } }: PanelProps) {
  const { t, i18n } = useTranslation('lumeth')
  // isSending is true for a write of either form, so the account cannot be changed while a
  // withdrawal is being sent to it. form.isBusy adds this form's own write.
  const busy = isSending || form.isBusy
  // Null until an account is registered. Both the line of text and the label of the button depend
  // on it.
  const account = income.payoutAccount
  return (
    <Card className="flex flex-wrap items-center gap-3">
      <RowTile>
        <Landmark />
      </RowTile>
      <div className="flex-[1_1_9rem]">
        <SectionTitle className="text-body">{t('income.payout')}</SectionTitle>
        <MutedText>
          {account
            ? t('income.payoutMasked', { last4: localizeDigits(account.shebaLast4, i18n.language) })
            : t('income.payoutNone')}
        </MutedText>
      </div>
      {form.isEditing ? (
        <form onSubmit={submitting(busy, form.save)} className="grid w-full gap-3">
          <TextField
            label={t('income.shebaLabel')}
            placeholder={t('income.shebaPh')}
            dir="ltr"
            autoComplete="off"
            spellCheck={false}
            // The field takes the place of the button that was pressed.
            autoFocus
            readOnly={isSending || form.isStill}
            value={form.value}
            onChange={form.change}
          />
          <Problem of={form} />
          <div className="flex gap-2">
            <AppButton type="submit" variant="brand" className="grow" busy={busy}>
              {t('income.shebaSave')}
            </AppButton>
            {/* Closed, the form could not say what has become of the number. */}
            <AppButton disabled={form.isStill} onClick={form.close}>
              {t('care.back')}
            </AppButton>
          </div>
        </form>
      ) : (
        <AppButton size="sm" onClick={form.open}>
          {t(account ? 'income.shebaChange' : 'income.shebaSave')}
        </AppButton>
      )}
    </Card>
  )
}

/**
 * Asks for a withdrawal. The amount stays text until payout.send parses it, and one that cannot be
 * read is answered with a problem and not sent. The minimum is told but not compared here: a
 * smaller amount goes to the service, which can refuse it as below_minimum.
 */
function WithdrawalCard({ income, forms: { isSending, account, payout } }: PanelProps) {
  const { t, i18n } = useTranslation('lumeth')
  // Kept apart from isWaiting below, which is no sending. While the outcome of an account is
  // unsure, the button is disabled and a submit is dropped, but the label does not claim that a
  // withdrawal is under way, and an amount can still be typed.
  const busy = isSending || payout.isBusy
  // Nobody can tell yet where the money would go.
  const isWaiting = account.isStill
  // The settlement days are passed twice: count is the bare number by which i18next picks the
  // plural form, and days is the same number in the digits of the language.
  return (
    <Card>
      <SectionTitle className="text-body">{t('income.request')}</SectionTitle>
      <MutedText>
        {t('income.minimum', {
          amount: formatToman(income.minimumToman, i18n.language),
          count: income.settlementDays,
          days: localizeDigits(income.settlementDays, i18n.language),
        })}
      </MutedText>
      <form onSubmit={submitting(busy || isWaiting, payout.send)} className="mt-3 grid gap-3">
        <TextField
          label={t('income.amount')}
          dir="ltr"
          inputMode="numeric"
          autoComplete="off"
          readOnly={isSending || payout.isStill}
          value={payout.value}
          onChange={payout.change}
        />
        <Problem of={payout} />
        <AppButton type="submit" variant="primary" size="lg" busy={busy} disabled={isWaiting}>
          {t(busy ? 'income.sending' : 'income.send')}
        </AppButton>
      </form>
    </Card>
  )
}
