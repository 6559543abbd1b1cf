import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { isolated } from '#lib/direction-overrides.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { ConfirmSheet } from '#ui/overlays/ConfirmSheet.tsx'
import { SheetDescription } from '#ui/overlays/Sheet.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { formatDayMonth } from '#ui/time/format.ts'
import { toast } from '#ui/toast.ts'
import { ending } from './changes.ts'
import { CentreName, EmptyCard, ReadState, Section } from './Parts.tsx'
import { connectionsQuery } from './reads.ts'
import type { CentreConnection } from './records.ts'
import { useCentreChange } from './use-centre-change.ts'

export function MyConnectionsSection() {
  const { t } = useTranslation('connections', { keyPrefix: 'list' })
  const read = useQuery(connectionsQuery)
  const [toEnd, setToEnd] = useState<CentreConnection | null>(null)
  return (
    <Section title={t('title')}>
      <ReadState read={read} error={t('error')} />
      {read.isSuccess && read.data.length === 0 && <EmptyCard>{t('empty')}</EmptyCard>}
      {read.data?.map((one) => (
        <ConnectionCard key={one.id} connection={one} onEnd={() => setToEnd(one)} />
      ))}
      {toEnd && (
        <EndConnectionSheet
          connection={toEnd}
          onClose={() => setToEnd(null)}
          onEnded={() => {
            setToEnd(null)
            toast(t('endedToast'))
          }}
        />
      )}
    </Section>
  )
}

function ConnectionCard({ connection, onEnd }: { connection: CentreConnection; onEnd(): void }) {
  const { t, i18n } = useTranslation('connections', { keyPrefix: 'list' })
  const { clinicName, state, acceptedAt, endedAt } = connection
  const isActive = state === 'accepted'
  const from = formatDayMonth(acceptedAt, i18n.language)
  return (
    <Card role="group" aria-label={clinicName}>
      <CentreName name={clinicName}>
        <Badge tone={isActive ? 'sage' : 'muted'}>{t(isActive ? 'active' : 'ended')}</Badge>
      </CentreName>
      <MutedText>
        {endedAt
          ? t('period', { from, to: formatDayMonth(endedAt, i18n.language) })
          : t('since', { date: from })}
      </MutedText>
      {isActive && (
        <AppButton
          variant="text"
          size="sm"
          className="-mb-1.5 -ms-3.5 mt-1 text-error-text"
          onClick={onEnd}
        >
          {t('end')}
        </AppButton>
      )}
    </Card>
  )
}

interface EndConnectionSheetProps {
  connection: CentreConnection
  onClose(): void
  onEnded(): void
}

function EndConnectionSheet({ connection, onClose, onEnded }: EndConnectionSheetProps) {
  const { t } = useTranslation('connections', { keyPrefix: 'list' })
  const [failure, setFailure] = useState<unknown>(null)
  const { isBusy, run } = useCentreChange(onEnded, setFailure)
  const whatStays = (
    <SheetDescription className="text-body text-text-secondary">{t('endPoint3')}</SheetDescription>
  )
  return (
    <ConfirmSheet
      open
      onOpenChange={onClose}
      title={t('endTitle', { clinic: isolated(connection.clinicName) })}
      points={[t('endPoint1'), t('endPoint2'), whatStays, t('endPoint4')]}
      confirmLabel={t('endConfirm')}
      cancelLabel={t('keep')}
      busy={isBusy}
      error={failure !== null && t('endFailed')}
      onConfirm={() => void run(ending(connection.id))}
    />
  )
}
