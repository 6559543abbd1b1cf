import { useTranslation } from 'react-i18next'
import { useNavigate, useParams } from 'react-router'
import { isolated } from '#lib/direction-overrides.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { useScreenHeader } from '#ui/screen/screen-header.ts'
import { Notice } from '#ui/status/Notice.tsx'
import { ReadFailed } from '#ui/status/ReadFailed.tsx'
import { Skeleton } from '#ui/status/Skeleton.tsx'
import { Eyebrow, SecondaryText, SectionTitle } from '#ui/text/StyledText.tsx'
import { toClinicError } from './errors.ts'
import { IncompleteStep, LeftoverTexts, ReviewStep, StartStep, WriteStep } from './ReportSteps.tsx'
import { type ClinicBooking, canStartBooking } from './records.ts'
import { useBookingWords } from './use-booking-words.ts'
import { CLINIC_TODAY_PATH, useClinicAccess } from './use-clinic-access.ts'
import { type SessionReport, useSessionReport } from './use-session-report.ts'
import './texts.ts'

export function ClinicSessionReportPage() {
  const { t } = useTranslation('clinic')
  const navigate = useNavigate()
  const { bookingId = '' } = useParams()
  useScreenHeader({
    title: t('report.title'),
    onBack: () => void navigate(CLINIC_TODAY_PATH),
    backLabel: t('back'),
  })
  // What was written about one client must not stand in the report of the next.
  return <Report key={bookingId} bookingId={bookingId} />
}

function Report({ bookingId }: { bookingId: string }) {
  const { t } = useTranslation('clinic')
  const access = useClinicAccess()
  const ready = access.status === 'ready' ? access : null
  const report = useSessionReport(ready?.clinic.clinicId ?? '', bookingId)
  const { data, isPending, error, refetch } = report.read

  function body() {
    if (access.status === 'hidden')
      return <Notice data-testid="clinic-gone">{t('today.goneBody')}</Notice>
    if (access.status === 'failed')
      return <ReadFailed message={t('today.failedTitle')} onRetry={access.retry} />
    if (!ready || isPending) return <Skeleton variant="card" lines={2} />
    if (data) {
      return (
        <BookingReport
          {...data}
          report={report}
          zone={ready.timezone}
          clinicName={ready.clinic.displayName}
        />
      )
    }
    const { code } = toClinicError(error)
    if (code === 'NOT_FOUND')
      return <Notice data-testid="report-failed">{t('report.notFound')}</Notice>
    return (
      <>
        <Notice tone="error" role="alert" data-testid="report-failed">
          {t(`report.err.${code}`)}
        </Notice>
        <AppButton onClick={() => void refetch()}>{t('retry')}</AppButton>
      </>
    )
  }

  return (
    <main className="mx-auto w-full max-w-[40rem] px-gutter pb-10 pt-2">
      <div className="flex flex-col gap-3 [overflow-wrap:anywhere]">{body()}</div>
    </main>
  )
}

interface BookingReportProps {
  report: SessionReport
  booking: ClinicBooking
  needsArtefact: boolean
  zone: string
  clinicName: string | null
}

function BookingReport({ report, booking, needsArtefact, zone, clinicName }: BookingReportProps) {
  const { t } = useTranslation('clinic')
  const { patient, time } = useBookingWords(booking, zone)
  const { view } = report
  const status = booking.executionStatus
  if (view === 'delivered' || view === 'closed') {
    return <Done isDelivered={view === 'delivered'} patient={patient} clinicName={clinicName} />
  }

  function step() {
    if (canStartBooking(booking)) return <StartStep report={report} />
    if (status !== 'in_progress') {
      return (
        <>
          <Notice role="status" data-testid="report-closed">
            {t(status === 'scheduled' ? 'report.guestBlocked' : `report.closed.${status}`)}
          </Notice>
          <LeftoverTexts report={report} />
        </>
      )
    }
    if (view === 'incomplete') return <IncompleteStep report={report} />
    if (view === 'review') return <ReviewStep report={report} booking={booking} />
    return <WriteStep report={report} booking={booking} needsArtefact={needsArtefact} />
  }

  return (
    <>
      <Card tone="sage" data-testid="report-booking">
        <Eyebrow>{t('today.title')}</Eyebrow>
        <SectionTitle>
          <bdi>{patient}</bdi>
        </SectionTitle>
        <p className="text-small text-text-secondary">
          {t('report.bookingLine', { service: isolated(booking.serviceName), time })}
        </p>
      </Card>
      {step()}
    </>
  )
}

function Done(props: { isDelivered: boolean; patient: string; clinicName: string | null }) {
  const { isDelivered, patient, clinicName } = props
  const { t } = useTranslation('clinic', { keyPrefix: 'report' })
  const navigate = useNavigate()
  const names = { patient: isolated(patient), clinic: isolated(clinicName ?? '') }
  const recorded = clinicName ? 'doneBody' : 'doneBodyNoClinic'
  return (
    <>
      <Card tone="sage" role="status" data-testid="report-done">
        <SectionTitle>{t(isDelivered ? 'doneTitle' : 'incompleteDoneTitle')}</SectionTitle>
        <SecondaryText>{t(isDelivered ? recorded : 'incompleteDoneBody', names)}</SecondaryText>
      </Card>
      <AppButton variant="primary" size="lg" block onClick={() => void navigate(CLINIC_TODAY_PATH)}>
        {t('backToToday')}
      </AppButton>
    </>
  )
}
