/*
 * Shows the sheet about one centre: its name, whether the connection is live or ended, the months
 * in which it began and ended, and the way to manage connections. It keeps no state; the record
 * decides the wording and the caller closes it.
 */
import { useTranslation } from 'react-i18next'
import { NameFace } from '#ui/avatar/NameFace.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { DetailSheet } from '#ui/overlays/DetailSheet.tsx'
import { SecondaryText } from '#ui/text/StyledText.tsx'
import { monthYearLabel } from '#ui/time/format.ts'
import { ManageConnectionsButton } from '../centres/ManageConnectionsButton.tsx'
import { Facts } from '../Facts.tsx'
import { FinePrint } from '../Parts.tsx'
import type { ClinicRecord } from '../planner/clinic-records.ts'

export function CentreSheet({ record, onClose }: { record: ClinicRecord; onClose(): void }) {
  const { t, i18n } = useTranslation('plan', { keyPrefix: 'center' })
  // `live` alone picks the badge and the body text. The end month hangs on `endedAt` instead, so
  // the two are not checked against each other here.
  const { clinicName, live, acceptedAt, endedAt } = record
  return (
    <DetailSheet
      title={
        <span className="flex items-center gap-3">
          <NameFace name={clinicName.trim()} letters={1} />
          <bdi>{clinicName}</bdi>
        </span>
      }
      status={
        <Badge tone={live ? 'sage' : 'muted'} className="ms-[3.25rem]">
          {t(live ? 'connected' : 'ended')}
        </Badge>
      }
      onClose={onClose}
    >
      <div className="flex flex-col gap-3">
        <Facts
          rows={[
            [t('since'), acceptedAt && monthYearLabel(acceptedAt, i18n.language)],
            [t('endedOn'), endedAt && monthYearLabel(endedAt, i18n.language)],
          ]}
        />
        <SecondaryText>{t(live ? 'body' : 'bodyEnded')}</SecondaryText>
        <FinePrint className="text-start">{t('foot')}</FinePrint>
        <ManageConnectionsButton />
      </div>
    </DetailSheet>
  )
}
