import { type ReactNode, useState } from 'react'
import { childRefFor } from '#account/child/records.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { WritingField } from '#ui/controls/WritingField.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { DetailSheet } from '#ui/overlays/DetailSheet.tsx'
import { bringIntoView } from '#ui/screen/bring-into-view.ts'
import { Notice } from '#ui/status/Notice.tsx'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { formatDayMonth, formatTime } from '#ui/time/format.ts'
import type { CarePlanItem } from '../care-plan/records.ts'
import { EvidenceFlowSheets } from '../evidence/EvidenceFlowSheets.tsx'
import {
  EvidenceCameraButton,
  EvidencePanel,
  EvidenceUploadState,
} from '../evidence/EvidencePanel.tsx'
import { type EvidenceFlow, useEvidenceFlow } from '../evidence/use-evidence-flow.ts'
import { useGrowthText } from '../growth/growth-text.ts'
import { CheckButton, Instructions, NodeLink, PlanCard } from './PlanParts.tsx'
import {
  type CareTask,
  type CareTaskOptions,
  useCareTask,
  useCareTaskWrites,
} from './use-care-task.ts'

const MAX_NOTE = 1000

interface CareTaskCardProps extends CareTaskOptions {
  /** A row of a list, instead of a card. */
  row: boolean
  name: string
  primary: boolean
  /** Names its step, and leads there. */
  hasLink: boolean
  onOpenStep: (branchKey: string, nodeKey: string) => void
  /** Called when anything on the card was pressed. */
  onUsed: () => void
}

function useTaskLines({ dueAt, reminderAt }: CarePlanItem, state: CareTask) {
  const { t, language } = useGrowthText()
  const { done, completion, disconnected, paused } = state
  const day = (instant: string) => formatDayMonth(instant, language)
  const due = dueAt && t('growth.home.due', { date: day(dueAt) })
  const reminder =
    reminderAt &&
    !disconnected &&
    t('growth.home.reminder', { date: day(reminderAt), time: formatTime(reminderAt, language) })
  const gone = disconnected && t('growth.home.disconnected')
  return {
    due,
    doneLabel: t('growth.home.doneOn', { date: completion ? day(completion.at) : '' }).trim(),
    when: !done && [due, reminder].filter(Boolean).join(t('growth.listSep')),
    connection: paused ? t('growth.home.paused') : gone,
    shortConnection: paused ? t('growth.home.pausedShort') : gone,
  }
}

export function CareTaskCard(props: CareTaskCardProps) {
  const { task, row, personId, name, primary, onOpenStep } = props
  const node = props.hasLink && props.node
  const { t } = useGrowthText()
  const [isOpen, setOpen] = useState(false)
  const state = useCareTask(props)
  const lines = useTaskLines(task, state)
  const flow = useEvidenceFlow({
    childRef: childRefFor(personId),
    itemId: task.id,
    evidence: task.evidence,
    isPanelOpen: isOpen,
  })

  function close(): void {
    setOpen(false)
    state.onSheetClosed()
  }

  const stepLink = node && (
    <NodeLink
      text={node.title}
      onClick={() => {
        if (isOpen) close()
        onOpenStep(node.branch, node.key)
      }}
    />
  )
  const connection = lines.connection && <MutedText>{lines.connection}</MutedText>
  const doneBlock = state.done && <DoneBlock label={lines.doneLabel} state={state} />
  const uploadState = !isOpen && <EvidenceUploadState flow={flow} />

  return (
    <div onClickCapture={props.onUsed}>
      {row ? (
        <>
          <ListRow
            wrap
            title={<bdi>{task.title}</bdi>}
            caption={[node && isolated(node.title), lines.shortConnection]
              .filter(Boolean)
              .join(t('growth.listSep'))}
            trailing={
              state.done ? (
                <Badge tone="sage">{lines.doneLabel}</Badge>
              ) : (
                lines.due && <Badge tone="muted">{lines.due}</Badge>
              )
            }
            onClick={() => setOpen(true)}
            className="rounded-card"
          />
          <div className="grid grid-cols-[auto_1fr] items-start gap-3 px-4 pb-3 pt-1">
            <EvidenceCameraButton flow={flow} />
            {uploadState}
          </div>
        </>
      ) : (
        <PlanCard title={task.title} link={stepLink} corner={<EvidenceCameraButton flow={flow} />}>
          {!state.done && <Instructions text={task.instructions} className="text-small" />}
          {connection}
          {uploadState}
          {doneBlock || (
            <div className="qu-beside mt-0.5">
              <MutedText className="text-caption">{lines.when}</MutedText>
              <CheckButton variant={primary ? 'primary' : 'outline'} onClick={() => setOpen(true)}>
                {t('growth.home.done')}
              </CheckButton>
            </div>
          )}
        </PlanCard>
      )}
      {isOpen && (
        <TaskSheet options={props} name={name} state={state} flow={flow} onClose={close}>
          {stepLink}
          <Instructions text={task.instructions} />
          {lines.when && <MutedText>{lines.when}</MutedText>}
          {connection}
          {doneBlock}
        </TaskSheet>
      )}
      <EvidenceFlowSheets flow={flow} />
    </div>
  )
}

function DoneBlock({
  label,
  state: { completion, unsentNote },
}: {
  label: string
  state: CareTask
}) {
  const { t } = useGrowthText()
  return (
    <div className="mt-1 grid justify-items-start gap-2 whitespace-pre-line">
      <Badge tone="success" className="min-h-8 px-3.5 text-small">
        {label}
      </Badge>
      {completion?.note && (
        <MutedText>{t('growth.home.yourNote', { note: isolated(completion.note) })}</MutedText>
      )}
      {unsentNote && (
        <Notice tone="warning" role="alert" className="w-full">
          {t('growth.home.noteNotSent', { note: isolated(unsentNote) })}
        </Notice>
      )}
    </div>
  )
}

interface TaskSheetProps {
  options: CareTaskOptions
  name: string
  state: CareTask
  flow: EvidenceFlow
  onClose: () => void
  children: ReactNode
}

function TaskSheet({ options, name, state, flow, onClose, children }: TaskSheetProps) {
  const { t } = useGrowthText()
  const { followUp, done } = state
  const writes = useCareTaskWrites(options, state)
  const { completing, learning } = writes
  const isStill = completing.isStill || learning.isStill

  const footer =
    followUp?.kind === 'ask' ? (
      <>
        <AppButton variant="primary" size="lg" busy={learning.isBusy} onClick={writes.sayLearned}>
          {t('growth.home.learnedYes')}
        </AppButton>
        <AppButton size="lg" disabled={isStill} onClick={() => state.setFollowUp(null)}>
          {t('growth.home.learnedNotYet')}
        </AppButton>
      </>
    ) : (
      !done && (
        <CheckButton variant="primary" size="lg" busy={completing.isBusy} onClick={writes.complete}>
          {t('growth.home.done')}
        </CheckButton>
      )
    )

  return (
    <DetailSheet
      kicker={t('growth.home.fromTherapist')}
      title={<bdi>{options.task.title}</bdi>}
      busy={isStill}
      onClose={onClose}
      footer={footer && <div className="grid gap-2">{footer}</div>}
    >
      <div className="grid gap-3 pb-1 pt-2.5 [overflow-wrap:anywhere]">
        {children}
        <EvidencePanel flow={flow} />
        {!done && (
          <WritingField
            label={t(state.disconnected ? 'growth.home.noteLabelAlone' : 'growth.home.noteLabel')}
            rows={3}
            maxLength={MAX_NOTE}
            placeholder={t('growth.home.notePlaceholder')}
            readOnly={isStill}
            value={state.text}
            onChange={state.setText}
          />
        )}
        {followUp?.kind === 'ask' && (
          <p
            ref={bringIntoView}
            role="alert"
            className="rounded-field border border-honey-border bg-honey-wash px-4 py-3 font-bold text-heading"
          >
            {t('growth.home.learned', { name: isolated(name), step: isolated(followUp.step) })}
          </p>
        )}
        {followUp && followUp.kind !== 'ask' && (
          <Notice ref={bringIntoView} tone="sage" role="status">
            {t(followUp.kind === 'saved' ? 'growth.home.saved' : 'growth.home.therapistConfirms')}
          </Notice>
        )}
        <ProblemNotice tone="warning">{writes.problem}</ProblemNotice>
      </div>
    </DetailSheet>
  )
}
