import { useQuery } from '@tanstack/react-query'
import { CircleCheck } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { queryKeys } from '#core/cache/query-keys.ts'
import { Chip } from '#ui/controls/Chip.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { Skeleton } from '#ui/status/Skeleton.tsx'
import { Eyebrow } from '#ui/text/StyledText.tsx'
import { WrittenText } from '#ui/text/WrittenText.tsx'
import { daysFromToday, formatLongDate, formatTime } from '#ui/time/format.ts'
import { useToday } from '#ui/time/use-today.ts'
import { planApi } from '../api/plan-api.ts'
import type { AgendaStep } from '../api/records.ts'
import { FinePrint } from '../Parts.tsx'
import { evidenceIcons } from './Evidence.tsx'

/** Never fails: a file whose name cannot be read was sent all the same. */
async function evidenceSummaryOf(stepId: string, progressId: string, attachmentId: string) {
  const link = await planApi.openEvidence(stepId, progressId, attachmentId).catch(() => null)
  return { filename: link?.filename, kind: link?.kind ?? 'image' }
}

async function readLatestEntry(stepId: string, signal: AbortSignal) {
  const [entry] = await planApi.getProgress(stepId)
  if (!entry || signal.aborted) return null
  const [ref] = entry.attachmentRefs
  const evidence = ref === undefined ? null : await evidenceSummaryOf(stepId, entry.id, ref)
  return { ...entry, evidence }
}

export function CompletedTaskSummary({ item, live }: { item: AgendaStep; live: boolean }) {
  const { t, i18n } = useTranslation('plan')
  useToday()
  const { data: entry, isError } = useQuery({
    queryKey: queryKeys.plan.progress(item.id),
    queryFn: ({ signal }) => readLatestEntry(item.id, signal),
    retry: false,
    networkMode: 'always',
  })
  if (entry === undefined) {
    if (!isError) return <Skeleton variant="card" lines={1} aria-label={t('loading')} />
    return (
      <Notice tone="error" role="alert">
        {t('error.load')}
      </Notice>
    )
  }

  function when() {
    const date = entry && formatLongDate(entry.recordedAt, i18n.language)
    if (!entry || !date) return t('item.completed')
    if (daysFromToday(entry.recordedAt) !== 0) return t('task.completedOn', { date })
    return t('task.completedAtToday', { time: formatTime(entry.recordedAt, i18n.language) })
  }

  return (
    <>
      <p className="flex items-center gap-2 font-semibold text-success-text">
        <CircleCheck aria-hidden="true" size={20} />
        {when()}
      </p>
      {(entry?.note || entry?.evidence) && (
        <Card tone="sage" className="space-y-2">
          <Eyebrow as="h3">{t('task.sentWith')}</Eyebrow>
          {entry.note && <WrittenText>{entry.note}</WrittenText>}
          {entry.evidence && (
            <Chip icon={evidenceIcons[entry.evidence.kind]} className="max-w-full">
              <bdi className="truncate leading-body">
                {entry.evidence.filename ?? t('task.attachment')}
              </bdi>
            </Chip>
          )}
        </Card>
      )}
      <FinePrint>{t(live ? 'task.doneFoot' : 'task.doneFootEnded')}</FinePrint>
    </>
  )
}
