import { useEffect } from 'react'
import { useTranslation } from 'react-i18next'
import { useSearchParams } from 'react-router'
import { noteEnd } from '#core/account/orders.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { Card } from '#ui/lists/Card.tsx'
import { ScreenHeader } from '#ui/screen/ScreenHeader.tsx'
import { useLoader } from '#ui/screen/use-loader.ts'
import { Loaded } from '#ui/status/Loaded.tsx'
import { Dialled } from '#ui/text/Dialled.tsx'
import { DotJoined } from '#ui/text/DotJoined.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { formatLongDate } from '#ui/time/format.ts'
import { LumethUnavailableError } from '../api/errors.ts'
import { lumethApi } from '../api/lumeth-api.ts'
import type { CareSide, CareWindow } from '../api/records.ts'
import { HandoverPanel } from '../handover/HandoverPanels.tsx'
import { lumethKeys } from '../keys.ts'
import { childLine, windowPriceLabel } from '../rules/labels.ts'
import { handoverStep, isActiveWindow, sideOf } from '../rules/window-rules.ts'
import { KeptCard } from './CareCardView.tsx'
import { CompatibilityBox } from './CompatibilityBox.tsx'
import { HostCare, OpenGroupButton } from './HostCare.tsx'
import { IranTime } from './IranTime.tsx'
import { dropCard } from './kept-cards.ts'
import { ProblemReportEntry } from './ProblemReport.tsx'
import { StatusBadge } from './StatusBadge.tsx'
import { decisions, messages } from './unsent.ts'
import { useCareWindow, type WindowControls } from './use-care-window.ts'
import { Cancellation, Completion, HostDecision, Payment, Rating } from './WindowSteps.tsx'
import { allowedCareActions, hasMarkedDone, isAgreed } from './window-actions.ts'
import { clockSpan, useWindowNames } from './window-labels.ts'

const REFERENCE_LENGTH = 6

interface CareWindowDetailProps {
  windowId: string
  onBack: () => void
}

/** Where both sides run a care window. The service alone moves its status. */
export function CareWindowDetail({ windowId, onBack }: CareWindowDetailProps) {
  const { t } = useTranslation('lumeth')
  const { state, reload, ...controls } = useCareWindow(windowId)
  if (state.status === 'ready')
    return <LoadedWindow window={state.data} controls={controls} onBack={onBack} />
  const isLoading = state.status === 'loading'
  const isRefused = state.status === 'error' && state.failure instanceof LumethUnavailableError
  return (
    <div className="flex flex-col gap-3">
      <ScreenHeader
        title={<span aria-busy={isLoading}>{t('care.windows')}</span>}
        onBack={onBack}
        backLabel={t('care.back')}
      />
      <Loaded
        state={state}
        reload={reload}
        lines={5}
        loading={t('list.loading')}
        failed={t('care.detailError')}
      />
      {!isRefused && <KeptCard windowId={windowId} isAwaited={isLoading} />}
    </div>
  )
}

interface LoadedWindowProps {
  window: CareWindow
  controls: WindowControls
  onBack: () => void
}

function LoadedWindow({ window, controls, onBack }: LoadedWindowProps) {
  const { t, i18n } = useTranslation('lumeth')
  const { language } = i18n
  const userId = useAuthStore((session) => session.userId)
  const { status } = window
  const side = sideOf(window, userId)
  const actions = allowedCareActions(status, side)
  const step = handoverStep(window, side)
  const { title, child, host, otherParty } = useWindowNames(window, side)
  const isActive = isActiveWindow(status)
  const isHosting = side === 'host' && isActive
  const shared = { window, controls }
  useEffect(() => {
    if (isActive) return
    messages.discard(window.id)
    dropCard(window.id)
  }, [isActive, window.id])
  const orderId = useSearchParams()[0].get('order')
  const isToPay = actions.includes('pay')
  useEffect(() => {
    if (orderId && !isToPay) noteEnd(orderId, 'paid')
  }, [orderId, isToPay])
  const isAsked = actions.includes('accept')
  useEffect(() => (isAsked ? undefined : decisions.discard(window.id)), [isAsked, window.id])

  return (
    <div className="flex flex-col gap-4">
      <ScreenHeader
        title={<span className="text-lead">{title}</span>}
        subtitle={
          <DotJoined
            parts={[formatLongDate(window.startsAt, language), clockSpan(window, language)]}
          />
        }
        onBack={onBack}
        backLabel={t('care.back')}
      />
      <StatusCard window={window} side={side} />
      {!isHosting && (
        <HandoverPanel
          step={step}
          window={window}
          busy={controls.busy}
          onReport={() => controls.submitHandover('report')}
        />
      )}
      {isAsked && <HostDecision {...shared} />}
      {isToPay && <Payment {...shared} />}
      {isAgreed(status) && (
        <CompatibilityBox
          windowId={window.id}
          context={{ child, host }}
          inProgress={status === 'in_progress'}
        />
      )}
      {isHosting && <HostCare {...shared} step={step} />}
      {side === 'seeker' && isActive && <OpenGroupButton window={window} block />}
      {actions.includes('complete') && (
        <Completion
          {...shared}
          hasMarked={hasMarkedDone(window, userId)}
          isNextStep={step !== 'report' && step !== 'confirm'}
        />
      )}
      {actions.includes('cancel') && <Cancellation {...shared} />}
      {actions.includes('rate') && <Rating {...shared} side={side} />}
      <div className="grid justify-items-center gap-1 pt-2">
        <ProblemReportEntry window={window} side={side} otherParty={otherParty} />
        <MutedText>
          {t('care.reference')}: <bdi dir="ltr">{window.id.slice(-REFERENCE_LENGTH)}</bdi>
        </MutedText>
      </div>
    </div>
  )
}

function StatusCard({ window, side }: { window: CareWindow; side: CareSide }) {
  const { i18n } = useTranslation()
  return (
    <Card className="grid gap-2.5">
      <div
        role="status"
        data-testid="care-window-status"
        className="flex flex-wrap items-center justify-between gap-x-3"
      >
        <StatusBadge status={window.status} />
        <span className="font-bold text-heading">
          {windowPriceLabel(window.priceToman, i18n.language)}
        </span>
      </div>
      <IranTime {...window} />
      {side === 'host' && <ChildHeadLine personId={window.personId} />}
      {window.note.trim() && (
        <p
          dir="auto"
          className="whitespace-pre-line border-s-[3px] border-hairline ps-3 text-small text-text-secondary [overflow-wrap:anywhere]"
        >
          <Dialled text={window.note} />
        </p>
      )}
    </Card>
  )
}

/** A window does not tell a child's age; the list of families nearby does. */
function ChildHeadLine({ personId }: { personId: string }) {
  const { i18n } = useTranslation()
  const read = () => lumethApi.nearby(false)
  const { data } = useLoader(lumethKeys.nearby(false), read, { once: true })
  const card = data?.cards.find((one) => one.personId === personId)
  return card && <p className="font-medium">{childLine(card, i18n.language)}</p>
}
