import { CalendarDays, Check } from 'lucide-react'
import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { useAuthStore } from '#core/session/page-session.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Chip } from '#ui/controls/Chip.tsx'
import { bringIntoView } from '#ui/screen/bring-into-view.ts'
import { ScreenHeader } from '#ui/screen/ScreenHeader.tsx'
import { useScreenHeader } from '#ui/screen/screen-header.ts'
import { statusBarRoom } from '#ui/screen/status-bar-room.ts'
import { Notice } from '#ui/status/Notice.tsx'
import { StatePanel } from '#ui/status/StatePanel.tsx'
import { SessionFeedbackCard } from '../feedback/SessionFeedbackCard.tsx'
import { usePendingFeedback } from '../feedback/use-pending-feedback.ts'
import { PlanWeekView } from '../week/PlanWeekView.tsx'
import type { ClinicRecord, UnsupportedClinic } from './clinic-records.ts'
import { PlanInactiveHero } from './PlanInactiveHero.tsx'
import { useClinicRecords } from './use-clinic-records.ts'
import '../texts.ts'

export function PlannerPage() {
  const userId = useAuthStore((auth) => auth.userId)
  return (
    <main
      className={`mx-auto flex w-full max-w-[40rem] flex-col pb-[calc(var(--qu-safe-bottom)+1rem)] ${statusBarRoom('/planner')}`}
    >
      {userId && <Planner key={userId} userId={userId} />}
    </main>
  )
}

function Planner({ userId }: { userId: string }) {
  const { t } = useTranslation('plan')
  const { state, record, check, retry, choose } = useClinicRecords(userId)
  if (state.status !== 'ready') {
    return <PlannerStatusScreen hasFailed={state.status === 'error'} onRetry={retry} />
  }
  const alerts = <UnsupportedClinicAlerts centres={state.data.unsupported} />
  if (!record) {
    return (
      <>
        <ScreenHeader title={t('title')} subtitle={t('subtitle')} />
        <div className="flex flex-1 flex-col gap-3 px-gutter pt-3">
          {alerts}
          <PlanInactiveHero onRefresh={check} />
        </div>
      </>
    )
  }
  return (
    <Plan record={record}>
      <ClinicSelector records={state.data.records} selectedKey={record.key} onSelect={choose} />
      {alerts}
    </Plan>
  )
}

function Plan({ record, children }: { record: ClinicRecord; children: ReactNode }) {
  const locale = useTranslation().i18n.language === 'en' ? 'en' : 'fa'
  const { isOpen, pending, forget } = usePendingFeedback(record, locale)
  const scope = { clinicId: record.ownerRef, patientRef: record.subjectRef }
  return (
    <PlanWeekView record={record} isAwaited={!isOpen}>
      {children}
      {pending && pending.items.length > 0 && (
        <SessionFeedbackCard key={record.key} scope={scope} pending={pending} forget={forget} />
      )}
    </PlanWeekView>
  )
}

function PlannerStatusScreen({ hasFailed, onRetry }: { hasFailed: boolean; onRetry(): void }) {
  const { t } = useTranslation('plan')
  useScreenHeader({ title: t('title'), subtitle: t('subtitle') })
  return (
    <StatePanel
      role={hasFailed ? 'alert' : 'status'}
      className="flex-1 justify-center"
      icon={<CalendarDays />}
      title={
        <span className="text-body font-medium text-text-secondary">
          {t(hasFailed ? 'error.load' : 'loading')}
        </span>
      }
      action={hasFailed && <AppButton onClick={onRetry}>{t('error.retry')}</AppButton>}
    />
  )
}

interface ClinicSelectorProps {
  records: readonly ClinicRecord[]
  selectedKey: string
  onSelect(key: string): void
}

function ClinicSelector({ records, selectedKey, onSelect }: ClinicSelectorProps) {
  const { t } = useTranslation('plan', { keyPrefix: 'records' })
  if (records.length < 2) return null
  return (
    <fieldset
      aria-label={t('selectorLabel')}
      data-testid="plan-clinic-selector"
      className="-mx-gutter -my-1.5 min-w-0"
    >
      <div className="flex gap-2 overflow-x-auto px-gutter py-1.5">
        {records.map(({ key, clinicName, live }) => (
          <Chip
            key={key}
            data-testid="plan-clinic-chip"
            data-record-key={key}
            className="flex-none"
            pressed={key === selectedKey}
            icon={key === selectedKey && <Check />}
            onClick={() => onSelect(key)}
          >
            {/* Among many centres, the chosen one may lie far along the line. */}
            <bdi ref={key === selectedKey ? bringIntoView : undefined}>{clinicName}</bdi>{' '}
            {!live && (
              <small className="text-micro font-normal text-text-muted">{t('ended')}</small>
            )}
          </Chip>
        ))}
      </div>
    </fieldset>
  )
}

function UnsupportedClinicAlerts({ centres }: { centres: readonly UnsupportedClinic[] }) {
  const { t } = useTranslation('plan', { keyPrefix: 'records' })
  if (centres.length === 0) return null
  return (
    <div role="alert" data-testid="plan-unsupported" className="grid gap-2">
      {centres.map(({ ownerRef, clinicName }) => (
        <Notice key={ownerRef} tone="warning">
          <p className="font-bold">{t('unsupportedTitle')}</p>
          <p>{t('unsupportedBody', { center: isolated(clinicName) })}</p>
        </Notice>
      ))}
    </div>
  )
}
