import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { holdPage } from '#core/page/hold-page.ts'
import { isSameContent } from '#core/page/same-content.ts'
import { displayNameFor } from '#core/people/display-name.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { TextInput } from '#ui/controls/TextInput.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { DetailSheet } from '#ui/overlays/DetailSheet.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { DotJoined } from '#ui/text/DotJoined.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { WrittenText } from '#ui/text/WrittenText.tsx'
import type { RoomTint } from '../../rules/rooms.ts'
import { type ReportFilter, roomManageApi } from '../api.ts'
import { ChipChoice } from '../ChipChoice.tsx'
import { reportKindLabel, reportReasonLabel } from '../labels.ts'
import { InitialAvatar, useRoomText } from '../RoomManageUiParts.tsx'
import { useStaffRead } from '../reads.ts'
import type { RoomReport } from '../records.ts'
import { REPORT_FILTERS } from '../tables.ts'
import { useStaffWrite } from '../use-staff-write.ts'
import { Rows } from './RowParts.tsx'
import type { ViewProps } from './view-props.ts'

const reportedName = (report: RoomReport) =>
  displayNameFor({ name: report.reportedName, userId: report.reportedUid })

function useReports(roomId: string, filter: ReportFilter, enabled?: boolean) {
  const read = () => roomManageApi.reports(roomId, filter)
  return useStaffRead(roomId, ['reports', filter], read, enabled)
}

export function ReportsQueueView({ roomId, tint }: ViewProps) {
  const { t, day } = useRoomText()
  const [filter, setFilter] = useState<ReportFilter>('new')
  const [chosen, setChosen] = useState<RoomReport | null>(null)
  const read = useReports(roomId, filter)
  const isChosen = ({ reportId }: RoomReport) => reportId === chosen?.reportId
  const listed = read.data?.find(isChosen)
  // What somebody else has decided leaves this list, and its open sheet must say what became of it.
  const all = useReports(roomId, 'all', chosen !== null && !listed)
  return (
    <>
      <ChipChoice
        label={t('manage.rows.queue')}
        choices={REPORT_FILTERS.map(({ state, key }) => ({
          value: state,
          label: t(`manage.reports.${key}`),
        }))}
        chosen={filter}
        onChoose={setFilter}
      />
      <Rows read={read} empty={t('manage.reports.empty')}>
        {(report) => (
          <ListRow
            key={report.reportId}
            wrap
            title={<bdi>{reportedName(report)}</bdi>}
            caption={
              <DotJoined
                parts={[
                  reportKindLabel(t, report.kind),
                  reportReasonLabel(t, report.reasonId),
                  day(report.createdAt),
                ]}
              />
            }
            trailing={<StatePill state={report.state} />}
            onClick={() => setChosen(report)}
          />
        )}
      </Rows>
      {chosen && (
        <ReportSheet
          roomId={roomId}
          tint={tint}
          report={listed ?? all.data?.find(isChosen) ?? chosen}
          onClose={() => setChosen(null)}
        />
      )}
    </>
  )
}

function StatePill({ state }: { state: string }) {
  const { t } = useTranslation('rooms')
  const known = REPORT_FILTERS.find((filter) => filter.state === state)
  return (
    state && <Badge tone={known?.tone}>{known ? t(`manage.reports.${known.key}`) : state}</Badge>
  )
}

interface ReportSheetProps {
  roomId: string
  tint: RoomTint
  report: RoomReport
  onClose: () => void
}

function ReportSheet({ roomId, report, tint, onClose }: ReportSheetProps) {
  const { t, day } = useRoomText()
  const name = reportedName(report)
  const reporter = displayNameFor({ name: report.reporterName, userId: report.reporterUid })
  const isOpen = report.state === 'new' || report.state === 'reviewing'
  const canDecide = isOpen && report.canAct
  const decision = useDecision(roomId, report, onClose)
  const { summary, problem, isUnsure } = decision
  const isTyped = summary.trim() !== report.actionSummary.trim()
  useEffect(() => (isTyped ? holdPage() : undefined), [isTyped])
  return (
    <DetailSheet
      title={reportKindLabel(t, report.kind)}
      onClose={onClose}
      holdsWork={isTyped}
      footer={canDecide && <Decision {...decision} />}
    >
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, and holds nothing to focus. */}
      <div tabIndex={0} className="space-y-3 -outline-offset-2">
        <ListRow
          wrap
          className="p-0"
          leading={<InitialAvatar name={name} tint={tint} large />}
          title={<bdi>{name}</bdi>}
          caption={
            <DotJoined parts={[reportReasonLabel(t, report.reasonId), day(report.createdAt)]} />
          }
          trailing={<StatePill state={report.state} />}
        />
        <p className="text-text-secondary">
          {t('manage.reports.reportedBy', { name: isolated(reporter) })}
        </p>
        {report.note && (
          <WrittenText as="blockquote" className="rounded-field bg-cream-warm px-3.5 py-2.5">
            {report.note}
          </WrittenText>
        )}
        {!isOpen && report.actionSummary && (
          <Notice tone="sage">
            <WrittenText>{report.actionSummary}</WrittenText>
          </Notice>
        )}
        {/* A colleague was quicker: there is no field any more. */}
        {!canDecide && isTyped && summary.trim() && (
          <Card className="border-dashed border-input-border">
            <MutedText>{t('manage.reports.unsaved')}</MutedText>
            <WrittenText className="mt-1">{summary}</WrittenText>
          </Card>
        )}
        <MutedText>{t('manage.reports.reporterNote')}</MutedText>
        {isOpen && !report.canAct && (
          <Notice>
            <p className="font-bold">{t('manage.reports.higherTitle')}</p>
            <p>{t('manage.reports.higherBody')}</p>
          </Notice>
        )}
        {/* It scrolls with the rest: below large text it would leave no room for the report. */}
        <ProblemNotice isUnsure={isUnsure}>{problem}</ProblemNotice>
      </div>
    </DetailSheet>
  )
}

type Decided = Parameters<typeof roomManageApi.updateReport>[2]

/** The summary begins as it stands, or with what was sent before and is not known to have arrived. */
function useDecision(roomId: string, report: RoomReport, onDone: () => void) {
  const { reportId } = report
  const [typed, setTyped] = useState<string | null>(null)
  const { write, ...progress } = useStaffWrite<Decided>(roomId, `report ${reportId}`, {
    hasPlace: true,
    about: isolated(reportedName(report)),
    onDone,
    holds: (): Decided | undefined => (sent?.state === 'resolved' ? resolved : undefined),
  })
  const sent = progress.carries
  const sentSummary = sent?.state === 'resolved' ? sent.actionSummary : undefined
  const summary = typed ?? sentSummary ?? report.actionSummary
  const actionSummary = summary.trim()
  const resolved: Decided = { state: 'resolved', ...(actionSummary ? { actionSummary } : {}) }

  return {
    ...progress,
    summary,
    resolved,
    change(summary: string): void {
      if (progress.hasFailed) progress.discard()
      setTyped(summary)
    },
    decide: (decision: Decided) =>
      void write({
        carries: decision,
        send: () => roomManageApi.updateReport(roomId, reportId, decision),
        async find() {
          const reports = await roomManageApi.reports(roomId, 'all')
          const stands = reports.find((one) => one.reportId === reportId)
          return isSameContent({ ...stands, ...decision }, { ...stands })
        },
      }),
  }
}

function Decision(props: ReturnType<typeof useDecision>) {
  const { summary, resolved, carries, isBusy, isStill, change, decide } = props
  const { t } = useTranslation('rooms')
  const button = (decision: Decided) => ({
    size: 'lg' as const,
    block: true,
    busy: isBusy && carries?.state === decision.state,
    disabled: isStill,
    onClick: () => decide(decision),
  })
  return (
    <div className="flex flex-col gap-2">
      <TextInput
        dir={summary ? 'auto' : undefined}
        aria-label={t('manage.reports.summaryPlaceholder')}
        placeholder={t('manage.reports.summaryPlaceholder')}
        className="mb-1 h-tap"
        value={summary}
        readOnly={isStill}
        onChange={(event) => change(event.target.value)}
      />
      <AppButton variant="brand" {...button(resolved)}>
        {t('manage.reports.resolve')}
      </AppButton>
      <AppButton {...button({ state: 'dismissed' })}>{t('manage.reports.dismiss')}</AppButton>
    </div>
  )
}
