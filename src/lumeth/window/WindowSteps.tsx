import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { noteOrder } from '#core/account/orders.ts'
import { pageReturn } from '#core/cache/page-return.ts'
import { safeHttpUrl } from '#lib/safe-http-url.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { TextField } from '#ui/controls/TextField.tsx'
import { WritingField } from '#ui/controls/WritingField.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { formatToman, parseToman } from '#ui/text/money.ts'
import { MutedText, SecondaryText, SectionTitle } from '#ui/text/StyledText.tsx'
import { toast } from '#ui/toast.ts'
import type { CareSide, CareWindow } from '../api/records.ts'
import { ResponsibilityNote } from '../parts/ResponsibilityNote.tsx'
import { StarRating } from '../parts/StarRating.tsx'
import { decisions, ratings } from './unsent.ts'
import type { WindowControls } from './use-care-window.ts'

export interface StepProps {
  window: CareWindow
  controls: WindowControls
}

export function HostDecision({ window, controls: { busy, isActing, act } }: StepProps) {
  const { t } = useTranslation('lumeth')
  const { price, word } = decisions.useForm(window.id)
  const isUnpriced = window.priceToman === null

  function accept() {
    if (!isUnpriced) return act('accept')
    // Care is free only if 0 is typed: an empty field is no price.
    const priceToman = parseToman(price)
    if (priceToman === null) return toast.error(t('care.invalidPrice'))
    return act('accept', { priceToman })
  }

  function decline() {
    const reason = word.trim()
    return act('decline', reason ? { reason } : {})
  }

  return (
    <Card className="grid gap-3">
      {isUnpriced && (
        <TextField
          label={t('care.acceptPrice')}
          inputMode="numeric"
          dir="ltr"
          autoComplete="off"
          readOnly={busy}
          value={price}
          onChange={(typed) => decisions.change(window.id, { price: typed })}
        />
      )}
      <TextField
        label={t('care.declineReason')}
        hint={t('care.declineReasonNote')}
        dir={word ? 'auto' : undefined}
        autoComplete="off"
        readOnly={busy}
        value={word}
        onChange={(typed) => decisions.change(window.id, { word: typed })}
      />
      <div className="grid grid-cols-2 gap-2">
        <AppButton variant="primary" size="lg" disabled={busy || isActing} onClick={accept}>
          {t('care.accept')}
        </AppButton>
        <AppButton size="lg" disabled={busy || isActing} onClick={decline}>
          {t('care.decline')}
        </AppButton>
      </div>
      <Notice>
        <ResponsibilityNote />
      </Notice>
    </Card>
  )
}

/** The bank has sent the payer back with this word, perhaps before the service hears of it. */
const wasPaidAtBank = () => new URLSearchParams(location.search).get('result') === 'paid'

const LINK =
  'grid place-items-center rounded-field px-6 font-bold leading-tight transition-colors duration-fast'

export function Payment({ window: { priceToman, payment }, controls }: StepProps) {
  const { t, i18n } = useTranslation('lumeth')
  /** The bank answers in a tab of its own: here nobody can tell whether the money was paid. */
  const [hasBeenSent, setSent] = useState(false)
  if (priceToman === null || priceToman <= 0) return null
  const isHeld = payment?.status === 'held'
  const isAwaited = wasPaidAtBank()
  const unpaid = hasBeenSent ? 'care.payUnheard' : 'care.payPending'
  // The address as the bank has spelt it: its signature may cover every letter.
  const gateway = safeHttpUrl(payment?.paymentUrl) && payment?.paymentUrl
  const toBank = {
    href: gateway || undefined,
    target: '_blank',
    rel: 'noopener noreferrer',
    onClick() {
      pageReturn.expectChange()
      noteOrder()
      setSent(true)
    },
  }
  return (
    <Card className="grid gap-3">
      <div>
        <SectionTitle className="text-body">{t('care.payTitle')}</SectionTitle>
        <MutedText>{t('care.payBody')}</MutedText>
      </div>
      {isHeld ? (
        <Notice tone="sage" role="status">
          {t('care.payHeld')}
        </Notice>
      ) : (
        <p className="text-small font-medium">{t(isAwaited ? 'care.payUnconfirmed' : unpaid)}</p>
      )}
      {!isHeld && (gateway || isAwaited) && (
        <div className="grid gap-2">
          {!isAwaited && (
            <a
              {...toBank}
              className={`${LINK} min-h-[3.25rem] bg-cta text-on-dark hover:bg-cta-hover`}
            >
              {t('care.pay', { amount: formatToman(priceToman, i18n.language) })}
            </a>
          )}
          <AppButton busy={controls.busy} onClick={controls.checkPayment}>
            {t('care.payRefresh')}
          </AppButton>
          {/* The bank's word proves no payment, and some are taken back. */}
          {isAwaited && gateway && (
            <div className="text-center">
              <MutedText>{t('care.payReturned')}</MutedText>
              <a {...toBank} className={`${LINK} min-h-tap text-teal hover:bg-cream-warm`}>
                {t('care.payOpen')}
              </a>
            </div>
          )}
        </div>
      )}
      <Notice>
        <ResponsibilityNote />
      </Notice>
    </Card>
  )
}

interface CompletionProps extends StepProps {
  hasMarked: boolean
  /** Not while the handover is still to be recorded. */
  isNextStep: boolean
}

export function Completion({
  window,
  controls: { busy, isActing, act },
  hasMarked,
  isNextStep,
}: CompletionProps) {
  const { t } = useTranslation('lumeth')
  const isSecond = window.status === 'completed_pending'
  return (
    <div className="grid gap-2 text-center">
      {hasMarked ? (
        <SecondaryText role="status">{t('care.awaitingOther')}</SecondaryText>
      ) : (
        <AppButton
          variant={isNextStep ? 'primary' : 'brand'}
          size="lg"
          disabled={busy || isActing}
          onClick={() => act(isSecond ? 'confirm' : 'complete')}
        >
          {t(isSecond ? 'care.confirmDone' : 'care.markDone')}
        </AppButton>
      )}
      <MutedText>{t('care.autoConfirm')}</MutedText>
    </div>
  )
}

export function Cancellation({ controls: { busy, isActing, act } }: StepProps) {
  const { t } = useTranslation('lumeth')
  return (
    <div className="grid justify-items-center text-center">
      <AppButton variant="text" disabled={busy || isActing} onClick={() => act('cancel')}>
        {t('care.cancel')}
      </AppButton>
      <MutedText>{t('care.cancelNote')}</MutedText>
    </div>
  )
}

export function Rating({ window, controls, side }: StepProps & { side: CareSide }) {
  const { t } = useTranslation('lumeth')
  const { t: common } = useTranslation()
  const { stars, text } = ratings.useForm(window.id)
  const { busy, rate, hasRated } = controls
  const isRated = window.ratings.mine || hasRated
  // Each side rates once: what was corrected too late can only be read.
  const isTooLate = isRated && !busy
  return (
    <Card className="grid gap-3">
      <div>
        <SectionTitle className="text-body">{t('care.rateTitle')}</SectionTitle>
        <MutedText>{t(side === 'host' ? 'care.rateSeekerNote' : 'care.rateHostNote')}</MutedText>
      </div>
      {isRated && stars === 0 && text === '' ? (
        <Notice tone="sage" role="status">
          {t('care.alreadyRated')}
        </Notice>
      ) : (
        <>
          <StarRating
            value={stars}
            onChange={(value) => busy || ratings.change(window.id, { stars: value })}
          />
          <WritingField
            label={t('care.rateText')}
            readOnly={busy}
            value={text}
            onChange={(value) => ratings.change(window.id, { text: value })}
          />
          <ProblemNotice isUnsure>{isTooLate && common('write.earlier')}</ProblemNotice>
          {isTooLate ? (
            <AppButton size="lg" onClick={() => ratings.discard(window.id)}>
              {common('actions.discard')}
            </AppButton>
          ) : (
            <AppButton
              variant="primary"
              size="lg"
              busy={busy}
              disabled={stars === 0}
              onClick={rate}
            >
              {t('care.rateSend')}
            </AppButton>
          )}
        </>
      )}
    </Card>
  )
}
