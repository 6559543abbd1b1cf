import { Check } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { isolated } from '#lib/direction-overrides.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { WritingField } from '#ui/controls/WritingField.tsx'
import {
  AlertDialog,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogHeader,
  AlertDialogTitle,
} from '#ui/overlays/AlertDialog.tsx'
import { DetailSheet } from '#ui/overlays/DetailSheet.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { Eyebrow } from '#ui/text/StyledText.tsx'
import { WrittenText } from '#ui/text/WrittenText.tsx'
import type { AgendaStep } from '../api/records.ts'
import { Facts } from '../Facts.tsx'
import { FinePrint, StepChips, StepTitle } from '../Parts.tsx'
import { formatPlanDay } from '../week/week-model.ts'
import { CompletedTaskSummary } from './CompletedTaskSummary.tsx'
import { EvidenceAttachmentRow, EvidencePickers } from './Evidence.tsx'
import { type TaskCompletion, useTaskCompletion } from './use-task-completion.ts'

interface TaskStepDialogProps {
  item: AgendaStep
  centerName: string
  live: boolean
  onClose(): void
}

export function TaskStepDialog({ item, centerName, live, onClose }: TaskStepDialogProps) {
  const { t, i18n } = useTranslation('plan')
  const task = useTaskCompletion(item, live, onClose)
  const { status, schedule, author, meta } = item
  const due = schedule && formatPlanDay(schedule.startsAt, i18n.language, schedule.timezone)
  return (
    <DetailSheet
      kicker={t('item.task')}
      title={<StepTitle item={item} />}
      status={<StepChips item={item} className="mt-1 flex-wrap" />}
      busy={task.isStill}
      holdsWork={task.holdsWork}
      closeButton={{ onClick: onClose }}
      onClose={onClose}
    >
      <div className="flex flex-col gap-3">
        <Facts
          rows={[
            [
              t('task.metaAssignedBy'),
              author && `${isolated(centerName)} · ${isolated(author.name)}`,
            ],
            [t(status === 'overdue' ? 'item.wasDue' : 'task.metaDue'), due],
          ]}
        />
        {meta.notes && (
          <div className="rounded-field bg-cream-warm px-3.5 py-2.5">
            <Eyebrow as="h3">{t('task.instructions')}</Eyebrow>
            <WrittenText className="text-small">{meta.notes}</WrittenText>
          </div>
        )}
        {status === 'completed' && !task.holdsWork ? (
          <CompletedTaskSummary item={item} live={live} />
        ) : (
          <TaskForm task={task} live={live} />
        )}
      </div>
    </DetailSheet>
  )
}

function TaskForm({ task, live }: { task: TaskCompletion; live: boolean }) {
  const { t } = useTranslation('plan')
  const { attachment, isBusy, isStill, canSend, problem } = task
  const retryUpload = () => {
    task.stopAsking()
    if (attachment) void task.attach(attachment.file)
  }
  return (
    <>
      {/* What is changed while the entry is on its way would not be part of it. */}
      <fieldset disabled={isStill} className="flex min-w-0 flex-col gap-2">
        <WritingField
          label={t('task.respLabel')}
          rows={2}
          placeholder={t('task.notePlaceholder')}
          value={task.note}
          onChange={task.setNote}
        />
        {attachment ? (
          <EvidenceAttachmentRow
            attachment={attachment}
            onRemove={task.remove}
            onRetry={retryUpload}
          />
        ) : (
          <EvidencePickers onPick={task.attach} />
        )}
      </fieldset>
      {problem && (
        <Notice tone={task.isUnsure ? 'warning' : 'error'} role="alert">
          <p>{problem}</p>
          {task.canSendAgain && (
            <AppButton size="sm" className="mt-2" disabled={!canSend} onClick={task.sendAgain}>
              {t('task.retrySend')}
            </AppButton>
          )}
        </Notice>
      )}
      <AppButton
        variant="primary"
        size="lg"
        busy={isBusy}
        disabled={!canSend}
        onClick={task.markDone}
      >
        {!isBusy && <Check aria-hidden="true" size={20} />}
        {t('task.markDone')}
      </AppButton>
      <FinePrint>{t(live ? 'task.foot' : 'task.footEnded')}</FinePrint>
      <AlertDialog open={task.isAsking} onOpenChange={() => isStill || task.stopAsking()}>
        <AlertDialogContent>
          <AlertDialogHeader>
            <AlertDialogTitle>{t('task.failTitle')}</AlertDialogTitle>
            <AlertDialogDescription>{t('task.failBody')}</AlertDialogDescription>
          </AlertDialogHeader>
          <div className="flex flex-col gap-2">
            <AppButton
              variant="brand"
              data-initial-focus=""
              disabled={isStill}
              onClick={retryUpload}
            >
              {t('task.retryUpload')}
            </AppButton>
            <AppButton busy={isBusy} onClick={task.sendWithout}>
              {t('task.continueWithout')}
            </AppButton>
          </div>
        </AlertDialogContent>
      </AlertDialog>
    </>
  )
}
