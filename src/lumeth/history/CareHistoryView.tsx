import { Check, History } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { Badge } from '#ui/controls/Badge.tsx'
import { ScreenHeader } from '#ui/screen/ScreenHeader.tsx'
import { useLoader } from '#ui/screen/use-loader.ts'
import { EmptyState } from '#ui/status/EmptyState.tsx'
import { Loaded } from '#ui/status/Loaded.tsx'
import { DotJoined } from '#ui/text/DotJoined.tsx'
import { MutedText, SectionTitle } from '#ui/text/StyledText.tsx'
import { formatLongDate } from '#ui/time/format.ts'
import { lumethApi } from '../api/lumeth-api.ts'
import type { CareHistoryEntry } from '../api/records.ts'
import { lumethKeys } from '../keys.ts'
import { usePartyName } from '../names.ts'
import { careHours } from '../rules/care-time.ts'
import { formatClock, hoursLabel, windowPriceLabel } from '../rules/labels.ts'
import { historyHandoverState, latestFirst } from './care-history.ts'
import '../window/texts.ts'

const HANDOVER_TONES = { attested: 'sage', unconfirmed: 'neutral', unrecorded: 'muted' } as const

/** When a child stayed with whom, and what was recorded of each handover. */
export function CareHistoryView({ personId, onBack }: { personId: string; onBack: () => void }) {
  const { t } = useTranslation('lumeth')
  const read = () => lumethApi.careHistory(personId).then(latestFirst)
  const { data: entries, ...loader } = useLoader(lumethKeys.history(personId), read)
  return (
    <div className="flex flex-col gap-3">
      <ScreenHeader title={t('history.title')} onBack={onBack} backLabel={t('shared.back')} />
      <Loaded
        {...loader}
        variant="row"
        lines={4}
        loading={t('history.loading')}
        failed={t('history.error')}
      />
      {entries &&
        (entries.length === 0 ? (
          <EmptyState icon={<History />} title={t('history.empty')} body={t('history.emptyBody')} />
        ) : (
          <ul className="divide-y divide-hairline rounded-card border border-hairline bg-card">
            {entries.map((entry) => (
              <CareHistoryRow key={entry.windowId} entry={entry} />
            ))}
          </ul>
        ))}
    </div>
  )
}

function CareHistoryRow({ entry }: { entry: CareHistoryEntry }) {
  const { t, i18n } = useTranslation('lumeth')
  const { language } = i18n
  const { status, startsAt, endsAt } = entry
  const host = usePartyName(entry.hostUid, entry.hostName, t('care.hostFallback'))
  const handover = historyHandoverState(entry)
  const clock = (at: string | null) => (at ? formatClock(at, language) : '')
  const reported = clock(entry.arrivalReportedAt)
  const confirmed = clock(entry.arrivalConfirmedAt)
  return (
    <li className="grid gap-1.5 px-4 py-3">
      <div className="qu-beside items-baseline">
        <SectionTitle className="min-w-0 text-body [overflow-wrap:anywhere]">
          <bdi>{host}</bdi>
        </SectionTitle>
        <span className="flex-none text-small font-semibold">
          {windowPriceLabel(entry.priceToman, language)}
        </span>
      </div>
      <MutedText>
        <DotJoined
          parts={[
            formatLongDate(startsAt, language),
            t('history.span', { from: clock(startsAt), to: clock(endsAt) }),
            hoursLabel(careHours(startsAt, endsAt), language),
          ]}
        />
      </MutedText>
      <div className="flex flex-wrap gap-1.5">
        {handover !== 'no_care' && (
          <Badge tone={HANDOVER_TONES[handover]} icon={handover === 'attested' && <Check />}>
            {t(`history.handover.${handover}`)}
          </Badge>
        )}
        {status !== 'completed' && <Badge tone="muted">{t(`care.status.${status}`)}</Badge>}
      </div>
      {(reported || confirmed) && (
        <MutedText>
          <DotJoined
            parts={[
              reported && t('history.reportedAt', { time: reported }),
              confirmed && t('history.confirmedAt', { time: confirmed }),
            ]}
          />
        </MutedText>
      )}
    </li>
  )
}
