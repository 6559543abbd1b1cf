import { useQuery } from '@tanstack/react-query'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { Section } from '#ui/lists/Section.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { WrittenText } from '#ui/text/WrittenText.tsx'
import { formatDayMonth } from '#ui/time/format.ts'
import { toast } from '#ui/toast.ts'
import { useWrite } from '#ui/use-write.ts'
import { withdrawing } from './changes.ts'
import { FamilyConnectionError } from './errors.ts'
import { CentreName, ReadState, RowProblem } from './Parts.tsx'
import { requestsQuery } from './reads.ts'
import type { ClinicRequest, ClinicRequestStatus } from './records.ts'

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
  if (read.isSuccess && read.data.length === 0) return null
  return (
    <Section title={t('title')}>
      <ReadState read={read} error={t('error')} />
      {read.data?.map((request) => (
        <RequestCard key={request.id} request={request} />
      ))}
    </Section>
  )
}

const isTooLate = (failure: unknown) =>
  failure instanceof FamilyConnectionError && failure.code === 'REQUEST_NOT_PENDING'

function RequestCard({ request }: { request: ClinicRequest }) {
  const { t, i18n } = useTranslation('connections')
  const { id, clinicName, status, createdAt, message } = request
  const withdrawal = useWrite(`request ${id}`, {
    failed: (failure) => t(isTooLate(failure) ? 'requests.notPending' : 'requests.withdrawFailed'),
    onSaved: () => void toast(t('requests.withdrawn')),
  })
  return (
    <Card role="group" aria-label={clinicName} className="flex flex-col gap-1">
      <CentreName name={clinicName}>
        <Badge tone={requestStatusTones[status]}>{t(`requests.status.${status}`)}</Badge>
      </CentreName>
      <MutedText>
        {t('requests.sentOn', { date: formatDayMonth(createdAt, i18n.language) })}
      </MutedText>
      {message && <WrittenText className="text-small text-text-secondary">{message}</WrittenText>}
      <RowProblem of={withdrawal} />
      {status === 'pending' && (
        <AppButton
          variant="text"
          size="sm"
          className="-mb-1.5 -ms-3.5 self-start"
          busy={withdrawal.isBusy}
          onClick={() => void withdrawal.write(withdrawing(id))}
        >
          {t('requests.withdraw')}
        </AppButton>
      )}
    </Card>
  )
}
