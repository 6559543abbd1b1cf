import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { formatDayMonth } from '#ui/time/format.ts'
import { toast } from '#ui/toast.ts'
import { WrittenText } from '../Writing.tsx'
import { withdrawing } from './changes.ts'
import { FamilyConnectionError } from './errors.ts'
import { CentreName, ReadState, RowError, Section } from './Parts.tsx'
import { requestsQuery } from './reads.ts'
import type { ClinicRequest, ClinicRequestStatus } from './records.ts'
import { useCentreChange } from './use-centre-change.ts'

const requestStatusTones = {
  pending: 'neutral',
  accepted: 'sage',
  declined: 'muted',
  expired: 'muted',
  withdrawn: 'muted',
  superseded: 'muted',
} as const satisfies Record<ClinicRequestStatus, string>

export function ClinicRequestsSection() {
  const { t } = useTranslation('connections', { keyPrefix: 'requests' })
  const read = useQuery(requestsQuery)
  const [latest, setLatest] = useState<{ id: string; failure: unknown } | null>(null)
  if (read.isSuccess && read.data.length === 0) return null
  return (
    <Section title={t('title')}>
      <ReadState read={read} error={t('error')} />
      {read.data?.map((request) => (
        <RequestCard
          key={request.id}
          request={request}
          failure={latest?.id === request.id ? latest.failure : null}
          onFailure={(failure) => setLatest({ id: request.id, failure })}
        />
      ))}
    </Section>
  )
}

interface RequestCardProps {
  request: ClinicRequest
  failure: unknown
  onFailure(failure: unknown): void
}

function RequestCard({ request, failure, onFailure }: RequestCardProps) {
  const { t, i18n } = useTranslation('connections', { keyPrefix: 'requests' })
  const { id, clinicName, status, createdAt, message } = request
  const { isBusy, run } = useCentreChange(() => toast(t('withdrawn')), onFailure)
  const isTooLate =
    failure instanceof FamilyConnectionError && failure.code === 'REQUEST_NOT_PENDING'
  return (
    <Card role="group" aria-label={clinicName} className="flex flex-col gap-1">
      <CentreName name={clinicName}>
        <Badge tone={requestStatusTones[status]}>{t(`status.${status}`)}</Badge>
      </CentreName>
      <MutedText>{t('sentOn', { date: formatDayMonth(createdAt, i18n.language) })}</MutedText>
      {message && <WrittenText className="text-small text-text-secondary">{message}</WrittenText>}
      {failure !== null && <RowError>{t(isTooLate ? 'notPending' : 'withdrawFailed')}</RowError>}
      {status === 'pending' && (
        <AppButton
          variant="text"
          size="sm"
          className="-mb-1.5 -ms-3.5 self-start"
          busy={isBusy}
          onClick={() => void run(withdrawing(id))}
        >
          {t('withdraw')}
        </AppButton>
      )}
    </Card>
  )
}
