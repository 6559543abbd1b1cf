import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { answeredStatusOf } from '#core/http/failure.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { Section } from '#ui/lists/Section.tsx'
import { ConfirmSheet } from '#ui/overlays/ConfirmSheet.tsx'
import { SheetDescription } from '#ui/overlays/Sheet.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { formatDayMonth, formatDays } from '#ui/time/format.ts'
import { toast } from '#ui/toast.ts'
import { useWrite } from '#ui/use-write.ts'
import { ending } from './changes.ts'
import { CentreName, EmptyCard, ReadState } from './Parts.tsx'
import { connectionsQuery } from './reads.ts'
import type { CentreConnection } from './records.ts'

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
          // An end that is found late must not close the sheet of another centre.
          onClose={() => setToEnd((now) => (now === toEnd ? null : now))}
        />
      )}
    </Section>
  )
}

function ConnectionCard({ connection, onEnd }: { connection: CentreConnection; onEnd(): void }) {
  const { t, i18n } = useTranslation('connections', { keyPrefix: 'list' })
  const { clinicName, state, acceptedAt, endedAt } = connection
  const isActive = state === 'accepted'
  return (
    <Card role="group" aria-label={clinicName}>
      <CentreName name={clinicName}>
        <Badge tone={isActive ? 'sage' : 'muted'}>{t(isActive ? 'active' : 'ended')}</Badge>
      </CentreName>
      <MutedText>
        {endedAt
          ? t('period', formatDays(acceptedAt, endedAt, i18n.language))
          : t('since', { date: formatDayMonth(acceptedAt, i18n.language) })}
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
}

/** A refusal that could not be looked into may be that of a repetition. */
const mayBeEcho = (failure: unknown) => answeredStatusOf(failure) === 409

function EndConnectionSheet({ connection, onClose }: EndConnectionSheetProps) {
  const { t } = useTranslation('connections')
  const { t: common } = useTranslation()
  const end = useWrite(`centre connection ${connection.id}`, {
    failed: (failure) => (mayBeEcho(failure) ? common('write.unsure') : t('list.endFailed')),
    onSaved() {
      onClose()
      toast(t('list.endedToast'))
    },
  })
  const whatStays = (
    <SheetDescription className="text-body text-text-secondary">
      {t('list.endPoint3')}
    </SheetDescription>
  )
  return (
    <ConfirmSheet
      open
      onOpenChange={onClose}
      title={t('list.endTitle', { clinic: isolated(connection.clinicName) })}
      points={[t('list.endPoint1'), t('list.endPoint2'), whatStays, t('list.endPoint4')]}
      confirmLabel={t('list.endConfirm')}
      cancelLabel={t('list.keep')}
      busy={end.isStill}
      error={end.problem}
      isUnsure={end.isUnsure || mayBeEcho(end.failure)}
      onConfirm={() => void end.write(ending(connection.id))}
    />
  )
}
